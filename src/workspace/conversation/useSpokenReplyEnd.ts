import { useEffect, useState } from 'react';
import type { Message } from '../../foundation/records/message';
import { t } from '../../i18n/translate';
import { announce } from '../../kit/announce';

/**
 * Announces to screen readers that a reply is complete or was stopped. The reply itself isn't read out automatically.
 */
export function useSpokenReplyEnd(messages: readonly Message[], streamingId: string | null): void {
  const [awaitedId, setAwaitedId] = useState(streamingId);
  if (streamingId && streamingId !== awaitedId) setAwaitedId(streamingId);
  const status = streamingId ? null : messages.findLast(({ id }) => id === awaitedId)?.status;
  useEffect(() => {
    if (status === 'complete') announce(t('messages.agent.run_completed'));
    if (status === 'stopped') announce(t('chat.streaming.generation_stopped'));
  }, [status]);
}
