import { useState } from 'react';
import type { Message } from '../../foundation/records/message';
import { useLocale } from '../../i18n/localeStore';

interface ReplyEndStatusProps {
  messages: readonly Message[];
  streamingId: string | null;
}

/** Tells a screen reader that a reply is finished or was stopped. To read the reply itself is up to the user. */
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
