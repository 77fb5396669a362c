/*
 * Connects the code blocks of one reply to the side panel and to downloads. A plain block hands
 * over its code, from which a new artifact is built, while an artifact card hands over only its
 * fence index, and the fence is looked up in the chat store at that moment.
 */
import { useMemo } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { nowIso } from '../../foundation/ids';
import { messageArtifacts } from '../blocks/messageFences';
import { openArtifactFence } from '../blocks/openArtifactFence';
import type { CodeActions } from '../markdown/code/codeActions';
import { CodeBlockMemory } from '../markdown/code/codeBlockMemory';
import { codeArtifactTitle } from './codeArtifactTitle';
import { downloadCodeAsFile } from './downloadCodeAsFile';

/** Returns what the cards and the buttons of code blocks do in a reply. */
export function useReplyCode(conversationId: string, messageId: string): CodeActions {
  // The memo keeps one `CodeBlockMemory` across renders. Another conversation or message id gives
  // a new, separate one.
  return useMemo(
    () => ({
      blocks: new CodeBlockMemory(),
      downloadCode: downloadCodeAsFile,
      openCode: (code, language, fenceIndex) => openCode(code, language, fenceIndex, conversationId, messageId),
      openArtifact(fenceIndex) {
        // The card may be older than the text of its fence, so this reads the current text.
        const message = useChatStore.getState().messagesMap[conversationId]?.find(({ id }) => id === messageId);
        const fence = message && messageArtifacts(message).find((it) => it.fenceIndex === fenceIndex);
        // Nothing opens if the message or its fence is no longer found.
        if (fence) openArtifactFence(fence, conversationId, messageId);
      },
    }),
    [conversationId, messageId],
  );
}

function openCode(
  content: string,
  language: string,
  sourceBlockIndex: number | undefined,
  conversationId: string,
  messageId: string,
): void {
  // An empty block doesn't replace the artifact that is open.
  if (!content) return;
  useChatStore.getState().setOpenArtifact({
    id: `artifact-${messageId}-${Date.now()}`,
    title: codeArtifactTitle(language),
    language,
    content,
    type: codeArtifactType(language.toLowerCase()),
    conversationId,
    messageId,
    createdAt: nowIso(),
    sourceBlockIndex,
  });
}

/**
 * Expects lower case, which `openCode` ensures: `HTML` becomes `html`, and `md` becomes
 * `markdown`. Any other language, such as `python`, is shown as code.
 */
function codeArtifactType(language: string) {
  if (language === 'html' || language === 'svg') return language;
  return language === 'markdown' || language === 'md' ? 'markdown' : 'code';
}
