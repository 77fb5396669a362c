import { useState } from 'react';
import type { Message } from '../../foundation/records/message';
import { useLocale } from '../../i18n/localeStore';

const END_TEXTS = {
  complete: 'messages.agent.run_completed',
  stopped: 'chat.streaming.generation_stopped',
  error: 'chat.error.title',
} as const;

interface ReplyEndStatusProps {
  messages: readonly Message[];
  streamingId: string | null;
}

/** Tells a screen reader that a reply has ended. To read the reply itself is up to the user. */
export function ReplyEndStatus({ messages, streamingId }: ReplyEndStatusProps) {
  const { t } = useLocale();
  const [awaitedId, setAwaitedId] = useState(streamingId);
  if (streamingId && streamingId !== awaitedId) setAwaitedId(streamingId);
  const status = streamingId ? undefined : messages.findLast(({ id }) => id === awaitedId)?.status;
  return (
    <p role="status" className="qv-visually-hidden">
      {status && status in END_TEXTS && t(END_TEXTS[status as keyof typeof END_TEXTS])}
    </p>
  );
}
