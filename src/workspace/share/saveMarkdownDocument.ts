/*
 * Saves a Markdown file through the browser's file picker, or through `saveExport` on the desktop
 * and where there is no picker.
 */
import { type SaveOutcome, saveExport } from '../export/saveExport';

/** Not available in every browser. */
type SaveFilePicker = (options: {
  suggestedName: string;
  types: { description: string; accept: Record<string, string[]> }[];
}) => Promise<FileSystemFileHandle>;

/** Asks where to save the document. Downloads it if the browser can't ask. */
export async function saveMarkdownDocument(text: Blob, fileName: string): Promise<SaveOutcome> {
  const { desktopBridge, showSaveFilePicker } = window as Window & { showSaveFilePicker?: SaveFilePicker };
  if (desktopBridge || !showSaveFilePicker) return saveExport(text, fileName);
  try {
    // Browsers open the picker only shortly after a user action, so nothing slow should be awaited
    // before this.
    const handle = await showSaveFilePicker({
      suggestedName: fileName,
      types: [{ description: 'Markdown Document', accept: { 'text/markdown': ['.md', '.markdown'] } }],
    });
    const file = await handle.createWritable();
    await file.write(text);
    // The content reaches the chosen file only when the stream is closed.
    await file.close();
    return 'saved';
  } catch (error) {
    // The picker rejects with this error when the user dismisses it, which is an outcome and not a
    // failure.
    if (error instanceof DOMException && error.name === 'AbortError') return 'canceled';
    throw error;
  }
}
