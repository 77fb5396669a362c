import {
  type KeyboardEvent,
  type MouseEvent,
  type SyntheticEvent,
  useLayoutEffect,
  useRef,
  type WheelEvent,
} from 'react';
import { useChatStore } from '../../chat/chatStore';
import { nowIso } from '../../foundation/ids';
import type { Message } from '../../foundation/records/message';
import { messageArtifacts } from '../blocks/messageFences';
import { openArtifactFence } from '../blocks/openArtifactFence';
import { collapseCodeBlock, copyCodeBlock, expandCodeBlock, readCodeBlock } from '../markdown/codeBlockControls';
import { codeArtifactTitle } from './codeArtifactTitle';
import { downloadCodeAsFile } from './downloadCodeAsFile';

/** Not those in the model's thoughts, which have numbers of their own. */
const CODE_BLOCK = '.qv-reply-text pre';
/** Scrolled so near to its end, a code block follows the text again. */
const END_DISTANCE_PX = 40;

/**
 * Answers the buttons and cards in the HTML of a reply. A code block that grows gets new elements, so the reply
 * remembers which blocks were opened, by the number of their fence, and whether the reader scrolled up in the last one.
 */
export function useReplyCode(message: Message, isLive: boolean) {
  const container = useRef<HTMLDivElement>(null);
  const expanded = useRef(new Set<string>());
  const heldScroll = useRef<{ fenceIndex: string; top: number } | null>(null);

  // After every change of the text.
  useLayoutEffect(() => {
    if (!isLive) return;
    const blocks = Array.from(container.current?.querySelectorAll<HTMLElement>(CODE_BLOCK) ?? []);
    for (const pre of blocks) {
      if (pre.matches('.code-collapsed') && expanded.current.has(fenceIndexOf(pre))) expandCodeBlock(pre);
    }
    // Only a long block that is not opened scrolls by itself.
    const newest = blocks.at(-1);
    const code = newest?.matches('.code-collapsed') && newest.querySelector('code');
    if (!newest || !code) return;
    const held = heldScroll.current;
    code.scrollTop = held?.fenceIndex === fenceIndexOf(newest) ? held.top : code.scrollHeight;
  });

  function onWheel({ target, deltaY }: WheelEvent) {
    const pre = isLive && target instanceof Element ? target.closest<HTMLElement>(CODE_BLOCK) : null;
    const code = pre?.querySelector('code');
    if (!pre || !code) return;
    // The block moves only after the event.
    requestAnimationFrame(() => {
      const isAtEnd = code.scrollHeight - code.scrollTop - code.clientHeight < END_DISTANCE_PX;
      heldScroll.current = deltaY > 0 && isAtEnd ? null : { fenceIndex: fenceIndexOf(pre), top: code.scrollTop };
    });
  }

  /** Answers whether the press was on a button or a card. */
  function answerPress(event: SyntheticEvent): boolean {
    const target = event.target instanceof Element ? event.target : null;
    const pressed = target?.closest<HTMLElement>(`.artifact-card, ${CODE_BLOCK} button`);
    if (!pressed) return false;
    event.preventDefault();
    event.stopPropagation();

    const pre = pressed.closest('pre');
    if (!pre) {
      openArtifactCard(pressed, message);
    } else if (pressed.matches('.code-open-btn')) {
      openCodeBlock(pre, message);
    } else if (pressed.matches('.code-download-btn')) {
      downloadCodeAsFile(readCodeBlock(pre), pre.dataset.lang ?? '');
    } else if (pressed.matches('.code-copy-btn')) {
      void copyCodeBlock(pressed);
    } else if (pressed.matches('.code-show-all-btn')) {
      expanded.current.add(fenceIndexOf(pre));
      expandCodeBlock(pre);
    } else if (pressed.matches('.code-collapse-btn')) {
      expanded.current.delete(fenceIndexOf(pre));
      collapseCodeBlock(pre);
    }
    return true;
  }

  return {
    ref: container,
    onWheel,
    answerPress,
    /** From the keyboard or a screen reader; no press came before such a click. */
    onClick(event: MouseEvent) {
      if (event.detail === 0) answerPress(event);
    },
    /** A card is no button to the browser, so its keys are answered here. */
    onKeyDown(event: KeyboardEvent) {
      const isOnCard = event.target instanceof Element && event.target.matches('.artifact-card');
      if (isOnCard && (event.key === 'Enter' || event.key === ' ')) answerPress(event);
    },
  };
}

function fenceIndexOf(pre: HTMLElement): string {
  return pre.dataset.fenceIndex ?? '';
}

/** The card may be older than the text of its fence, so the fence is looked up anew. */
function openArtifactCard(card: HTMLElement, shown: Message): void {
  const { id, conversationId } = shown;
  const current = useChatStore.getState().messagesMap[conversationId]?.find((message) => message.id === id);
  const fence = messageArtifacts(current ?? shown).find((it) => String(it.fenceIndex) === card.dataset.fenceIndex);
  if (fence) openArtifactFence(fence, conversationId, id);
}

function openCodeBlock(pre: HTMLElement, { id, conversationId }: Message): void {
  const content = readCodeBlock(pre);
  const language = pre.dataset.lang || 'text';
  if (!content) return;
  useChatStore.getState().setOpenArtifact({
    id: `artifact-${id}-${Date.now()}`,
    title: codeArtifactTitle(language),
    language,
    content,
    type: codeArtifactType(language),
    conversationId,
    messageId: id,
    createdAt: nowIso(),
    sourceBlockIndex: Number(fenceIndexOf(pre)),
  });
}

function codeArtifactType(language: string) {
  if (language === 'html' || language === 'svg') return language;
  return language === 'markdown' || language === 'md' ? 'markdown' : 'code';
}
