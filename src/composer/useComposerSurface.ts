import { useEffect } from 'react';
import { useChatStore } from '../chat/chatStore';
import { isWebSearchAvailable, modelHasNativeWebSearch } from '../chat/models/modelSelection';
import { useCommitteeStore } from '../committee/committeeStore';
import { WORK_MODE_ENABLED } from '../foundation/buildFlags';
import { useSearchSettingsStore } from '../foundation/webSearch/searchStore';
import { newChatPlace } from './composerDrafts';

export type SurfaceVariant = 'default' | 'image-creation';

/** What the place of the composer and the current model allow. */
export function useComposerSurface(variant: SurfaceVariant, hasSendOverride: boolean) {
  const model = useChatStore((state) => state.currentModel);
  const selectedId = useChatStore((state) => state.selectedConversationId);
  // Whoever takes over the sending shows no chat, though one may still be selected on another page.
  const conversationId = hasSendOverride ? null : selectedId;
  const conversation = useChatStore((state) => state.conversations.find(({ id }) => id === conversationId));
  const isAnonymousMode = useChatStore((state) => state.anonymousMode);
  const projectId = useChatStore((state) => state.activeProjectId);
  const newChatSurface = useChatStore((state) => state.newChatSurface);
  const placeOfNewChat = useChatStore(newChatPlace);
  const hasSearchKey = useSearchSettingsStore(({ apiKey }) => apiKey !== '');
  const isStreaming = useChatStore((state) => state.isConversationStreaming(conversationId));

  const isImageModel = model.modelKind === 'image';
  const isImageMode = variant === 'image-creation' || isImageModel;
  const takesReferenceImages = isImageModel && model.supportsImageReferences === true;
  const isEphemeral = conversation?.ephemeral === true;
  // Whoever takes over the sending keeps what is sent.
  const isAnonymousAllowed = !hasSendOverride && projectId === null && (conversationId === null || isEphemeral);
  const isCommitteeMode = useCommitteeStore((state) => state.isCommitteeMode);
  useEffect(() => {
    // Pictures are made by one model.
    if (isImageMode && isCommitteeMode) useCommitteeStore.getState().setCommitteeMode(false);
  }, [isImageMode, isCommitteeMode]);
  const canSearchWeb = !isImageModel && isWebSearchAvailable(model);
  return {
    hasSendOverride,
    isImageCreation: variant === 'image-creation',
    model,
    conversationId,
    newChatPlace: placeOfNewChat,
    isStreaming,
    isImageModel,
    isImageMode,
    takesReferenceImages,
    /** Images can be asked for but not shown to this model. */
    isImageInputBlocked: isImageMode && !takesReferenceImages,
    /** The message goes to several models at once. */
    isCommittee: isCommitteeMode && !isImageMode && !hasSendOverride,
    isAnonymousAllowed,
    isAnonymous: isAnonymousAllowed && (isAnonymousMode || isEphemeral),
    /** The greeting, where sample questions fill the empty field. */
    isHome: conversationId === null && newChatSurface === 'home' && !hasSendOverride,
    /** Conversations of the agent mode come from other devices, and only those can go on with them. */
    isReadOnly: conversation?.kind === 'work' && !WORK_MODE_ENABLED,
    canSearchWeb,
    /** A model on the user's own key searches with a key of its own. */
    needsSearchKey: !canSearchWeb && !isImageModel && model.source !== 'cloud' && !hasSearchKey,
    /** Models that search by themselves need no switch in sight. */
    showsWebSearchChip: canSearchWeb && !modelHasNativeWebSearch(model),
  };
}

export type ComposerSurface = ReturnType<typeof useComposerSurface>;
