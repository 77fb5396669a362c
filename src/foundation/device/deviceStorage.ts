// Short texts that belong to this device, not to an account.

export function readDeviceStorage(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function writeDeviceStorage(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch {
    // If storage is blocked or full, the text is lost when the page closes.
  }
}
