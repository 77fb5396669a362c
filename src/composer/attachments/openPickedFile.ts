const NEW_WINDOW_LOAD_MS = 60_000;

/** Shows a picked file in the system's own app for it, or in a new window where there is none. */
export async function openPickedFile(file: File): Promise<void> {
  const { desktopBridge } = window;
  if (desktopBridge?.openFile) {
    try {
      const reply = await desktopBridge.openFile(new Uint8Array(await file.arrayBuffer()), file.name);
      if (reply.success) return;
    } catch {
      // The new window is the other way.
    }
  }
  const url = URL.createObjectURL(file);
  window.open(url, '_blank', 'noopener');
  setTimeout(() => URL.revokeObjectURL(url), NEW_WINDOW_LOAD_MS);
}
