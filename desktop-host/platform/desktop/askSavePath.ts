import { execFile } from 'node:child_process';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { SavePathOptions } from '../platform';
import { askPortal } from './askPortal';
import type { BusClient } from './busClient';
import { isKde } from './isKde';

interface SaveDialog extends Omit<SavePathOptions, 'parent'> {
  /** The X11 id of the window that the dialog belongs to. */
  parentId: number | null;
  /** Called before a dialog opens that could be covered by its window. */
  stepAside?(): void;
}

/** Shows the desktop's own save dialog through the portal. Uses Zenity if there is no portal. */
export async function askSavePath(bus: BusClient, dialog: SaveDialog): Promise<string | null> {
  const { title, fileName, folder, filter, parentId } = dialog;
  const patterns = filter.extensions.flatMap((extension) => [`*.${extension}`, `*.${extension.toUpperCase()}`]);
  // Under Wayland, KDE can't attach the dialog to an X11 window, so it would open behind a popup.
  if (isKde() && process.env.WAYLAND_DISPLAY) dialog.stepAside?.();
  try {
    const parent = parentId === null ? '' : `x11:${parentId.toString(16)}`;
    const chosen = await askPortal(bus, 'FileChooser.SaveFile', 'ss', [parent, title], {
      current_name: ['s', fileName],
      ...(folder && { current_folder: ['ay', Buffer.from(`${folder}\0`)] }),
      filters: ['a(sa(us))', [[filter.name, patterns.map((pattern) => [0, pattern])]]],
    });
    const [url] = (chosen?.uris ?? []) as string[];
    return url ? fileURLToPath(url) : null;
  } catch {
    dialog.stepAside?.();
    return askZenity(dialog, patterns);
  }
}

function askZenity(dialog: SaveDialog, patterns: string[]): Promise<string | null> {
  const { title, fileName, folder = homedir(), filter, parentId } = dialog;
  const args = ['--file-selection', '--save', '--confirm-overwrite', `--title=${title}`];
  args.push(`--filename=${join(folder, fileName)}`, `--file-filter=${filter.name} | ${patterns.join(' ')}`);
  if (parentId !== null) args.push(`--attach=${parentId}`, '--modal');
  return new Promise((resolve, reject) => {
    execFile('zenity', args, (error, path, complaint) => {
      const isCancelled = error?.code === 1 && !/display/i.test(complaint);
      if (!error) resolve(path.replace(/\n$/, ''));
      else if (isCancelled) resolve(null);
      else reject(new Error('This desktop has no dialog for saving files'));
    });
  });
}
