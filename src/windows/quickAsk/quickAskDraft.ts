import { useEffect } from 'react';
import { create } from 'zustand';
import type { QuickAskDraft } from '../../../common/bridge/bridgeTypes';
import { usePopupSession } from '../popup/popupSession';

export const EMPTY_DRAFT: QuickAskDraft = { text: '', screenshotDataUrls: [], isForOwnServer: false };

export const useQuickAskDraft = create<QuickAskDraft>()(() => EMPTY_DRAFT);

/** Changes the unsent question, also in the host, which keeps it for the next window. */
export function changeDraft(change: Partial<QuickAskDraft>): void {
  useQuickAskDraft.setState(change);
  window.desktopBridge?.invoke('quick-ask:keep-draft', change).catch(() => {});
}

/** Restores the unsent question of the last window. The user may already be writing. */
export async function restoreDraft(): Promise<void> {
  const kept = await window.desktopBridge?.invoke('quick-ask:get-draft').catch(() => null);
  if (!kept) return;
  useQuickAskDraft.setState(({ text, screenshotDataUrls, isForOwnServer }) => ({
    text: kept.text + text,
    screenshotDataUrls: [...kept.screenshotDataUrls, ...screenshotDataUrls],
    isForOwnServer: kept.isForOwnServer || isForOwnServer,
  }));
}

/**
 * Marks the draft while a model on the user's own server is selected. If the server is disconnected later, the app
 * selects a company's model, which may get the draft only once the user chooses one.
 */
export function useOwnServerMark(modelId: string | undefined): void {
  const isOnOwnServer = usePopupSession(({ ownServerModelIds }) => ownServerModelIds.some((id) => id === modelId));
  const { text, screenshotDataUrls, isForOwnServer } = useQuickAskDraft();
  const isEmpty = text === '' && screenshotDataUrls.length === 0;
  const isMarked = !isEmpty && (isForOwnServer || isOnOwnServer);
  useEffect(() => {
    if (isMarked !== isForOwnServer) changeDraft({ isForOwnServer: isMarked });
  }, [isMarked, isForOwnServer]);
}
