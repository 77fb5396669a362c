import { useEffect, useState } from 'react';
import { useChatStore } from '../chat/chatStore';
import { isWebSearchAvailable, modelHasNativeWebSearch } from '../chat/models/modelSelection';
import { useCommitteeStore } from '../committee/committeeStore';
import { useCommitteePanel } from '../committee/panel/useCommitteePanel';
import { WORK_MODE_ENABLED } from '../foundation/buildFlags';
import { useSearchSettingsStore } from '../foundation/webSearch/searchStore';

export type SurfaceVariant = 'default' | 'image-creation';

/** Shorter than people take to react to the end of a reply. */
const REACTION_MS = 200;

/** Returns what is possible in the composer, depending on its place and the current model. */
export function useComposerSurface(variant: SurfaceVariant, hasSendOverride: boolean) {
  const model = useChatStore((state) => state.currentModel);
  const selectedId = useChatStore((state) => state.selectedConversationId);
  // A page with a `sendOverride` shows no chat, even if one is still selected on another page.
  const conversationId = hasSendOverride ? null : selectedId;
  const conversation = useChatStore((state) => state.conversations.find(({ id }) => id === conversationId));
  const isAnonymousMode = useChatStore((state) => state.anonymousMode);
  const projectId = useChatStore((state) => state.activeProjectId);
  const newChatSurface = useChatStore((state) => state.newChatSurface);
  const hasSearchKey = useSearchSettingsStore(({ apiKey }) => apiKey !== '');
  const isStreaming = useIsStreaming(conversationId);

  const isImageModel = model.modelKind === 'image';
  const isImageMode = variant === 'image-creation' || isImageModel;
  const takesReferenceImages = isImageModel && model.supportsImageReferences === true;
  const isEphemeral = conversation?.ephemeral === true;
  // Messages to `sendOverride` are always stored.
  const isAnonymousAllowed = !hasSendOverride && projectId === null && (conversationId === null || isEphemeral);
  const isCommitteeMode = useCommitteeStore((state) => state.isCommitteeMode);
  const { panel } = useCommitteePanel();
  useEffect(() => {
    // Images are created by a single model.
    if (isImageMode && isCommitteeMode) useCommitteeStore.getState().setCommitteeMode(false);
  }, [isImageMode, isCommitteeMode]);
  const canSearchWeb = !isImageModel && isWebSearchAvailable(model);
  const isCommittee = isCommitteeMode && !isImageMode && !hasSendOverride;
  return {
    hasSendOverride,
    isImageCreation: variant === 'image-creation',
    model,
    conversationId,
    isStreaming,
    isImageModel,
    isImageMode,
    takesReferenceImages,
    /** Images can be requested here, but not attached. */
    isImageInputBlocked: isImageMode && !takesReferenceImages,
    /** The message goes to several models at once. */
    isCommittee,
    /** All models that will get the message. */
    receivers: isCommittee ? panel : [model],
    isAnonymousAllowed,
    isAnonymous: isAnonymousAllowed && (isAnonymousMode || isEphemeral),
    /** The start page, where the empty field shows sample questions. */
    isHome: conversationId === null && newChatSurface === 'home' && !hasSendOverride,
    /** Conversations of the agent mode come from other devices, and can only be continued there. */
    isReadOnly: conversation?.kind === 'work' && !WORK_MODE_ENABLED,
    canSearchWeb,
    /** With a model on the user's own key, web search needs its own key. */
    needsSearchKey: !canSearchWeb && !isImageModel && model.source !== 'cloud' && !hasSearchKey,
    /** Models that search automatically need no visible switch. */
    showsWebSearchChip: canSearchWeb && !modelHasNativeWebSearch(model),
  };
}

/**
 * Returns whether a reply is being written. Stays true for a moment after its end: Enter and the button were then still
 * pressed to begin a new line or to stop the reply, and must not send the message.
 */
function useIsStreaming(conversationId: string | null): boolean {
  const isStreaming = useChatStore((state) => state.isConversationStreaming(conversationId));
  const [latestId, setLatestId] = useState<string | null>(null);
  useEffect(() => {
    if (isStreaming) return setLatestId(conversationId);
    const timer = setTimeout(() => setLatestId(null), REACTION_MS);
    return () => clearTimeout(timer);
  }, [isStreaming, conversationId]);
  return isStreaming || (conversationId !== null && latestId === conversationId);
}

export type ComposerSurface = ReturnType<typeof useComposerSurface>;
