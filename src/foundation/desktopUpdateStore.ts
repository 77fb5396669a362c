/*
 * Mirrors the state of the host's updater in a store for the page and passes the user's commands
 * back to the host. Snapshots come from one initial query and from change events, and both go
 * through the same check before they reach the store. Commands return only whether they succeeded;
 * their progress arrives as further snapshots. Without a host, the store keeps its default and
 * commands report failure.
 */
import { create } from 'zustand';
import type { UpdateOperationResult, UpdateState } from '../../common/bridge/bridgeTypes';
import { APP_VERSION } from '../../common/buildSettings';
import { fieldsOf } from '../../common/jsonObject';

/**
 * The type does not exist at run time, so this list repeats its phases. A phase that is missing
 * here makes its snapshots be dropped, and the compiler does not notice.
 */
const DESKTOP_UPDATE_PHASES: readonly UpdateState['phase'][] = [
  'unsupported',
  'idle',
  'checking',
  'available',
  'downloading',
  'downloaded',
  'up-to-date',
  'error',
];

const MAX_VERSION_LENGTH = 80;

interface DesktopUpdateState {
  /** The latest update state from the host. */
  snapshot: UpdateState;
  dialogOpen: boolean;
  setSnapshot(snapshot: UpdateState): void;
  setDialogOpen(dialogOpen: boolean): void;
}

export const DEFAULT_DESKTOP_UPDATE_SNAPSHOT: UpdateState = Object.freeze({
  supported: false,
  phase: 'unsupported',
  currentVersion: APP_VERSION,
});

export const useDesktopUpdateStore = create<DesktopUpdateState>()((set) => ({
  snapshot: DEFAULT_DESKTOP_UPDATE_SNAPSHOT,
  dialogOpen: false,
  setSnapshot: (snapshot) => set({ snapshot }),
  setDialogOpen: (dialogOpen) => set({ dialogOpen }),
}));

/**
 * Checks just these three fields; any other field of the state passes through unchecked.
 */
export function isDesktopUpdateSnapshot(value: unknown): value is UpdateState {
  const { supported, phase, currentVersion } = fieldsOf(value);
  return (
    typeof supported === 'boolean' &&
    typeof currentVersion === 'string' &&
    currentVersion.length <= MAX_VERSION_LENGTH &&
    DESKTOP_UPDATE_PHASES.some((known) => known === phase)
  );
}

/**
 * Set only once an updater is found, so a call without one does not prevent a later call from
 * connecting.
 */
let isBridgeConnected = false;

/** Starts to follow the host's updater. Does nothing in a browser, or if called again. */
export function initDesktopUpdateBridge(): void {
  const updater = window.desktopBridge?.desktopUpdate;
  if (isBridgeConnected || !updater) return;
  isBridgeConnected = true;
  // Subscribes before asking for the state, so that a change during the query is not missed.
  updater.onStateChanged(acceptSnapshot);
  updater.onOpen(openDesktopUpdateDialog);
  updater.getState().then(acceptSnapshot, () => {
    // Not needed: the updater sends its state again at its next change.
  });
}

export function openDesktopUpdateDialog(): void {
  useDesktopUpdateStore.getState().setDialogOpen(true);
}

export function closeDesktopUpdateDialog(): void {
  useDesktopUpdateStore.getState().setDialogOpen(false);
}

// These three report their progress as new snapshots.
export const checkForDesktopUpdate = () => callDesktopUpdate('check');
export const downloadDesktopUpdate = () => callDesktopUpdate('download');
export const restartToInstallDesktopUpdate = () => callDesktopUpdate('restart');

/**
 * Never rejects: a missing bridge, an empty answer and a thrown error all become the same failed
 * result, so callers need to check only `success`.
 */
async function callDesktopUpdate(command: 'check' | 'download' | 'restart'): Promise<UpdateOperationResult> {
  try {
    const result = await window.desktopBridge?.desktopUpdate?.[command]();
    return result ?? { success: false, errorCode: 'unknown' };
  } catch {
    return { success: false, errorCode: 'unknown' };
  }
}

/**
 * An invalid value is ignored, and the previous snapshot stays.
 */
function acceptSnapshot(value: unknown): void {
  if (isDesktopUpdateSnapshot(value)) useDesktopUpdateStore.getState().setSnapshot(value);
}
