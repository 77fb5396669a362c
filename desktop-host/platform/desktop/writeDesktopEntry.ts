import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { PlatformOptions } from '../platform';

/**
 * Puts the app among the user's others. Desktops that ask the user for something on behalf of a program want to know it by
 * such an entry. Answers its name.
 */
export function writeDesktopEntry(appName: string, { command, icon }: NonNullable<PlatformOptions['entry']>): string {
  const id = `internal.quorvanel.${appName.replace(/\W+/g, '')}`;
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'applications');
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
    mkdirSync(folder, { recursive: true });
    writeFileSync(file, content);
  }
  return id;
}

/** As a command's argument first, then as a text of the file. */
function quoted(argument: string): string {
  return escaped(`"${argument.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`);
}

function escaped(text: string): string {
  return text.replaceAll('\\', '\\\\').replaceAll('\n', '\\n');
}
