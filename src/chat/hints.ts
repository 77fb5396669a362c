import { create } from 'zustand';
import { readDeviceStorage, writeDeviceStorage } from '../foundation/device/deviceStorage';

/** Shared by all accounts on the device. */
const STORAGE_KEY = 'quorvanel:hints';

interface HintsState {
  _seenHints: ReadonlySet<string>;
}

/** The hints of the interface that the user has already seen. */
export const useHintsStore = create<HintsState>()(() => ({ _seenHints: loadSeenHints() }));

export function isHintSeen(hintId: string): boolean {
  return useHintsStore.getState()._seenHints.has(hintId);
}

export function markHintSeen(hintId: string): void {
  if (!isHintSeen(hintId)) saveSeenHints([...useHintsStore.getState()._seenHints, hintId]);
}

export function resetHint(hintId: string): void {
  if (isHintSeen(hintId)) saveSeenHints([...useHintsStore.getState()._seenHints].filter((id) => id !== hintId));
}

export function resetAllHints(): void {
  saveSeenHints([]);
}

function loadSeenHints(): ReadonlySet<string> {
  try {
    const stored: unknown = JSON.parse(readDeviceStorage(STORAGE_KEY) ?? '[]');
    return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []);
  } catch {
    // If the stored value is unreadable, the hints are simply shown again.
    return new Set();
  }
}

function saveSeenHints(ids: string[]): void {
  useHintsStore.setState({ _seenHints: new Set(ids) });
  writeDeviceStorage(STORAGE_KEY, JSON.stringify(ids));
}
