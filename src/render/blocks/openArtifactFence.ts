import { useChatStore } from '../../chat/chatStore';
import { nowIso } from '../../foundation/ids';
import { t } from '../../i18n/translate';
import type { ArtifactFence } from '../markdown/syntax/artifactFences';
import { findPreviousArtifactContent } from './messageFences';

/** Opens an artifact of a reply in the side panel. */
export function openArtifactFence(fence: ArtifactFence, conversationId: string, messageId: string): void {
  const { artifact, content, fenceIndex } = fence;
  const { messagesMap, setOpenArtifact } = useChatStore.getState();
  setOpenArtifact({
    id: `artifact-${messageId}-${fenceIndex}`,
    artifactId: artifact.id,
    title: artifactTitle(fence),
    language: artifact.lang,
    content,
    type: artifact.type,
    previousContent: findPreviousArtifactContent(messagesMap[conversationId] ?? [], messageId, fenceIndex, artifact.id),
    conversationId,
    messageId,
    createdAt: nowIso(),
    sourceBlockIndex: fenceIndex,
  });
}

export function artifactTitle({ artifact }: ArtifactFence): string {
  return artifact.title?.trim() || t('artifact.card.untitled');
}
