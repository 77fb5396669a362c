export interface ClipboardFileCommand {
  readonly executable: string;
  readonly args: readonly string[];
  readonly environment?: Readonly<Record<string, string>>;
}

/**
 * Returns the system's command to copy a file, or undefined if there is none. The path is passed separately and never
 * becomes part of the command's text, where its characters could have a meaning.
 */
export function clipboardFileCommand(platform: NodeJS.Platform, path: string): ClipboardFileCommand | undefined {
  if (platform === 'darwin') {
    const script = ['on run argv', 'set the clipboard to POSIX file (item 1 of argv)', 'end run'].join('\n');
    return { executable: '/usr/bin/osascript', args: ['-e', script, path] };
  }
  if (platform === 'win32') {
    const script = 'Set-Clipboard -LiteralPath $env:QUORVANEL_CLIPBOARD_FILE';
    return {
      executable: 'powershell.exe',
      args: ['-NoLogo', '-NoProfile', '-NonInteractive', '-Command', script],
      environment: { QUORVANEL_CLIPBOARD_FILE: path },
    };
  }
  return undefined;
}
