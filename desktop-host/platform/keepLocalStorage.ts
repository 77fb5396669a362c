import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import type { Ipc } from './platform';

const CHANGED = 'platform:storage-changed';
/** How the copied keys begin. The notes have other keys: they can be very long, and are in a second place anyway. */
const PREFIX = 'quorvanel';
/** The key under which the changes are counted. */
const COUNT_KEY = 'quorvanel:change-count';

/** The last change of a key, with its number. The text is null if the key was removed. */
type Change = [key: string, number: number, text: string | null];

/**
 * Write-ahead log for `localStorage`, which the browser writes to the disk seconds later. However the browser exits, it
 * can lose the last changes, so each one is also written to `file` at once. Returns a function that creates the script
 * for the start of a window's bridge. Before the page's own scripts run, it repeats the changes that were lost.
 */
export function keepLocalStorage(ipc: Ipc, file: string): () => string {
  const changes = new Map(readChanges(file).map((change) => [change[0], change]));

  ipc.on(CHANGED, (_call, ...change) => {
    changes.set(String(change[0]), change as Change);
    writeFileSync(`${file}.new`, JSON.stringify([...changes.values()]), { mode: 0o600 });
    renameSync(`${file}.new`, file);
  });
  return () => {
    const values = [PREFIX, COUNT_KEY, [...changes.values()]].map((value) => JSON.stringify(value));
    return `(${followStorage})((...change) => hostLink.send('${CHANGED}', ...change), ${values});`;
  };
}

function readChanges(file: string): Change[] {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return []; // There is no file before the first change.
  }
}

/** Runs in the page. */
function followStorage(
  report: (...change: Change) => void,
  prefix: string,
  countKey: string,
  changes: readonly Change[],
): void {
  if (origin === 'null') return; // the page of an error, which has no storage
  const { setItem, removeItem } = Storage.prototype;

  function write(storage: Storage, key: string, text: string | null): void {
    const isCopied = storage === localStorage && key.startsWith(prefix) && storage.getItem(key) !== text;
    if (text === null) removeItem.call(storage, key);
    else setItem.call(storage, key, text);
    if (!isCopied) return;
    const number = Number(storage.getItem(countKey)) + 1;
    setItem.call(storage, countKey, String(number));
    report(key, number, text);
  }
  Storage.prototype.setItem = function (key, text) {
    write(this, String(key), String(text));
  };
  Storage.prototype.removeItem = function (key) {
    write(this, String(key), null);
  };

  const count = Number(localStorage.getItem(countKey));
  const lost = changes.filter(([, number]) => number > count);
  // All later changes get higher numbers. Otherwise a reload, which has the same list, would undo them.
  setItem.call(localStorage, countKey, String(Math.max(count, ...lost.map(([, number]) => number))));
  for (const [key, , text] of lost) write(localStorage, key, text);
}
