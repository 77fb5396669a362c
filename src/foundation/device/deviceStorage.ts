// What this device remembers for everybody who uses it.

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
    // Where storage is forbidden or full, the value holds only as long as the page.
  }
}
