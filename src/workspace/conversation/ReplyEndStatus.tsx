import { useState } from 'react';
import type { Message } from '../../foundation/records/message';
import { useLocale } from '../../i18n/localeStore';

interface ReplyEndStatusProps {
  messages: readonly Message[];
  streamingId: string | null;
}

/**
 * Announces to screen readers that a reply is complete or was stopped. The reply itself isn't read out automatically.
 */
export function ReplyEndStatus({ messages, streamingId }: ReplyEndStatusProps) {
  const { t } = useLocale();
  const [awaitedId, setAwaitedId] = useState(streamingId);
  if (streamingId && streamingId !== awaitedId) setAwaitedId(streamingId);
  const status = streamingId ? null : messages.findLast(({ id }) => id === awaitedId)?.status;
  return (
    <p role="status" className="qv-visually-hidden">
      {status === 'complete' && t('messages.agent.run_completed')}
      {status === 'stopped' && t('chat.streaming.generation_stopped')}
    </p>
  );
}
