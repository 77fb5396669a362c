import { beforeSessionEnds } from '../foundation/account/sessionEnd';
import { isLocalLogoutTransitionInProgress } from '../foundation/account/userStore';
import { createDebounce } from '../foundation/async/createDebounce';
import { forgetAllAttachedFiles } from '../foundation/attachments/attachedFiles';
import { dbService } from '../persistence/dbService';
import { joinUnsavedChanges } from './unsavedChanges';

/** The settings under which drafts lie begin with this, followed by their area and their place in it. */
const DRAFT_SETTING = 'draft:';
/** Whoever types without a pause loses no more than a second. */
const WRITE_TIMES = { quietMs: 300, longestMs: 1_000 };

type RestoreDraft = (place: string, draft: unknown) => void;

const areas = new Map<string, RestoreDraft>();
/** What the last run left, by setting. Areas that are loaded late take theirs when they come. */
let left: Record<string, unknown> = {};
const stored = new Set<string>();
/** What is not on the disk yet; null for a draft that is gone. */
const changed = new Map<string, unknown>();
let hasFailed = false;

/**
 * Keeps what is typed but not sent in one area of the app. Answers what stores the draft of a place, or null when it is
 * empty. The drafts of the last run come back through `restore`, before the window shows the account.
 */
export function persistDrafts(area: string, restore: RestoreDraft): (place: string, draft: object | null) => void {
  areas.set(area, restore);
  restoreArea(area, restore);
  return (place, draft) => {
    const key = `${DRAFT_SETTING}${area}:${place}`;
    if (!dbService.isAvailable || (draft === null && !stored.has(key) && !changed.has(key))) return;
    changed.set(key, draft);
    debounce.soon();
  };
}

function restoreArea(area: string, restore: RestoreDraft): void {
  const prefix = `${DRAFT_SETTING}${area}:`;
  for (const [key, draft] of Object.entries(left)) {
    if (!key.startsWith(prefix)) continue;
    delete left[key];
    restore(key.slice(prefix.length), draft);
  }
}

const debounce = createDebounce(writeNow, WRITE_TIMES);

async function writeNow(): Promise<void> {
  debounce.cancel();
  const { settings } = dbService;
  const writes = [...changed].map(async ([key, draft]) => {
    await (draft === null ? settings.delete(key) : settings.set(key, draft));
    if (draft === null) stored.delete(key);
    else stored.add(key);
    // It may have changed again meanwhile.
    if (changed.get(key) === draft) changed.delete(key);
  });
  const results = await Promise.allSettled(writes);
  const failure = results.find(({ status }) => status === 'rejected');
  if (failure) console.warn('[db-sync] Drafts could not be stored:', failure);
  hasFailed = failure !== undefined;
  reportEnd();
}

const reportEnd = joinUnsavedChanges({ hasFailed: () => hasFailed, retry: debounce.soon, writeNow });

/** To be called once the account's database is open. */
export async function loadDrafts(): Promise<void> {
  if (!dbService.isAvailable) return;
  const settings = Object.entries(await dbService.settings.getAll());
  left = Object.fromEntries(settings.filter(([key]) => key.startsWith(DRAFT_SETTING)));
  for (const key of Object.keys(left)) stored.add(key);
  for (const [area, restore] of areas) restoreArea(area, restore);
}

// Whoever signs out leaves nothing behind. A session that ends by itself takes no words with it.
beforeSessionEnds(async () => {
  if (!isLocalLogoutTransitionInProgress()) return;
  for (const key of [...stored, ...changed.keys()]) changed.set(key, null);
  await Promise.all([writeNow(), forgetAllAttachedFiles()]);
});
