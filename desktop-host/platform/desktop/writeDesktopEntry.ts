import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PlatformOptions } from '../platform';
import { dataHome } from './dataHome';

/** Returns the name of the app's desktop entry, without its extension. */
export function desktopEntryId(appName: string): string {
  return `internal.quorvanel.${appName.replace(/\W+/g, '')}`;
}

/**
 * Adds the app to the user's installed apps, and returns the name of its entry. Some desktops need the entry to
 * identify the app when they ask the user to allow something.
 */
export function writeDesktopEntry(appName: string, { command, icon }: NonNullable<PlatformOptions['entry']>): string {
  const id = desktopEntryId(appName);
  const folder = join(dataHome(), 'applications');
  const file = join(folder, `${id}.desktop`);
  const content = `[Desktop Entry]
Type=Application
Name=${appName}
Exec=${command.map(quoted).join(' ')}
Icon=${escaped(icon)}
StartupWMClass=${appName}
Categories=Utility;
`;
  if (!existsSync(file) || readFileSync(file, 'utf8') !== content) {
    // Private, regardless of the umask: the entry contains the command that starts the app.
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(file, content, { mode: 0o600 });
  }
  return id;
}

/** Escapes the text as an argument of a command, then as a value in the file. */
function quoted(argument: string): string {
  return escaped(`"${argument.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`);
}

function escaped(text: string): string {
  return text.replaceAll('\\', '\\\\').replaceAll('\n', '\\n');
}
