/*
 * Saves an opened artifact as a file, with a name derived from its kind, title and language. Text
 * is saved as the caller passes it, while a PDF is read from the artifact's content.
 */
import type { OpenArtifact } from '../../chat/chatState';
import { readAttachmentBytes } from '../../render/message/attachments/readAttachmentBytes';
import { codeFileExtension } from '../../render/message/downloadCodeAsFile';
import { downloadFile } from '../../render/message/downloadFile';

export async function downloadArtifact(artifact: OpenArtifact, text: string): Promise<void> {
  const fileName = artifactFileName(artifact);
  if (artifact.type !== 'pdf') {
    downloadFile(text, fileName, 'text/plain;charset=utf-8');
    return;
  }
  try {
    downloadFile(await readAttachmentBytes(artifact.content), fileName, 'application/pdf');
  } catch (error) {
    // A PDF that can't be read is only logged, so the caller's promise doesn't reject for it.
    console.warn('[chat] Attachment could not be downloaded:', error);
  }
}

/**
 * The PDF check comes first, so an attached PDF without the extension gets it too.
 */
export function artifactFileName({ id, type, title, language }: OpenArtifact): string {
  if (type === 'pdf') return /\.pdf$/i.test(title) ? title : `${title}.pdf`;
  // The title of an attached file is its file name.
  if (id.startsWith('attachment-')) return title;
  return `${title.replace(/\s+/g, '_').toLowerCase()}.${codeFileExtension(language)}`;
}
