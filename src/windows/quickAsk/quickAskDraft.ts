import { create } from 'zustand';
import type { QuickAskDraft } from '../../../common/bridge/bridgeTypes';

export const useQuickAskDraft = create<QuickAskDraft>()(() => ({ text: '', screenshotDataUrls: [] }));

/** Changes the unsent question, also in the host, which keeps it for the next window. */
export function changeDraft(change: Partial<QuickAskDraft>): void {
  useQuickAskDraft.setState(change);
  window.desktopBridge?.invoke('quick-ask:keep-draft', change).catch(() => {});
}

/** Restores the unsent question of the last window. The user may already be writing. */
export async function restoreDraft(): Promise<void> {
  const kept = await window.desktopBridge?.invoke('quick-ask:get-draft').catch(() => null);
  if (!kept) return;
  useQuickAskDraft.setState(({ text, screenshotDataUrls }) => ({
    text: kept.text + text,
    screenshotDataUrls: [...kept.screenshotDataUrls, ...screenshotDataUrls],
  }));
}
