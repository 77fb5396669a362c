import { useEffect } from 'react';
import {
  anonymousPlace,
  discardDrafts,
  EMPTY_DRAFT,
  editorMemoryOf,
  isAnonymousPlace,
  useDraftStore,
} from './composerDrafts';
import type { ComposerSurface } from './useComposerSurface';

/** The draft of the place that the composer is in now: the given one, else that of the chat. */
export function useComposerDraft({ isAnonymous, hasSendOverride, ...surface }: ComposerSurface, ownPlace?: string) {
  const chat = surface.conversationId ?? surface.newChatPlace;
  const place = ownPlace ?? (isAnonymous ? anonymousPlace(chat) : chat);
  const draft = useDraftStore((drafts) => drafts[place] ?? EMPTY_DRAFT);

  // Anonymous chats have ended when another chat has a composer.
  useEffect(() => {
    if (!isAnonymous && !hasSendOverride) discardDrafts(isAnonymousPlace);
  }, [isAnonymous, hasSendOverride]);

  return { ...draft, place, editorMemory: editorMemoryOf(place) };
}
