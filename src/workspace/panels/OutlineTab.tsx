/*
 * Lists the questions of the current conversation as numbered buttons, each of which jumps to its
 * message. The entries also carry the first answer, which this list doesn't show.
 */
import { useMemo } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { useLocale } from '../../i18n/localeStore';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import { buildConversationOutline } from './buildConversationOutline';
import { jumpFromPanel } from './jumpFromPanel';

export function OutlineTab() {
  const { t } = useLocale();
  const messages = useChatStore((state) => state.currentMessages());
  // Rebuilt only when the store returns another array of messages.
  const entries = useMemo(() => buildConversationOutline(messages), [messages]);
  // Has to stay below the hooks, which must run in the same order on every render.
  if (entries.length === 0) return <p className="qv-side-panel-note">{t('info.outline.empty')}</p>;
  return (
    <ol className="qv-inspector-outline">
      {entries.map(({ messageId, ordinal, text }) => (
        <li key={messageId}>
          <TooltipButton tooltip={t('info.outline.jump')} onClick={() => jumpFromPanel(messageId)}>
            <span className="qv-inspector-ordinal">{ordinal}</span>
            <span className="qv-inspector-question" dir="auto">
              {text}
            </span>
          </TooltipButton>
        </li>
      ))}
    </ol>
  );
}
