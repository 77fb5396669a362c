import { useEffect } from 'react';
import { normalizeReplyFocus } from '../../chat/context/normalizeReplyFocus';
import type { ComposerBlock } from '../../foundation/records/pastedBlock';
import { useComposerQuoteStore } from '../../render/message/actions/composerQuoteStore';
import { countText, newComposerBlockId } from './createPastedBlock';

/** Calls `onQuote` with each passage that the user quotes from a reply. */
export function useQuotedReply(onQuote: (quote: ComposerBlock) => void): void {
  const pending = useComposerQuoteStore((state) => state.pendingComposerQuote);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each request is handled once
  useEffect(() => {
    if (!pending) return;
    useComposerQuoteStore.getState().consumeComposerQuote();
    const { quotedText, sourceLabel, sourceMessageId, sourceModelId } = normalizeReplyFocus({
      quotedText: pending.text.trim(),
      sourceLabel: pending.label,
      sourceMessageId: pending.sourceMessageId,
      sourceModelId: pending.sourceModelId,
    });
    if (!quotedText) return;
    const quoteSource = {
      ...(sourceMessageId && { messageId: sourceMessageId }),
      ...(sourceModelId && { modelId: sourceModelId }),
    };
    onQuote({
      id: newComposerBlockId('quote'),
      text: quotedText,
      ...countText(quotedText),
      language: 'Text',
      origin: 'quote',
      ...(sourceLabel && { label: sourceLabel }),
      ...(Object.keys(quoteSource).length > 0 && { quoteSource }),
    });
  }, [pending]);
}
