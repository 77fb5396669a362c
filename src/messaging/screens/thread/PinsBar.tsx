import { useEffect, useState } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { LoadFailure } from '../../../kit/lists/LoadFailure';
import { TooltipIconButton } from '../../../kit/tooltips/TooltipIconButton';
import { useImStore } from '../../imStore';
import { nameOf } from '../../nameOf';
import { jumpInThread } from './jumpInThread';
import './PinsBar.css';

/** One line with a pinned message. A click jumps to it, then shows the next older one. */
export function PinsBar({ conversationId }: { conversationId: string }) {
  const { t } = useLocale();
  const window = useImStore(({ groupMessagePinWindows }) => groupMessagePinWindows[conversationId]);
  // If the whole thread can't be loaded, only that is reported. The pins load together with it.
  const hasThread = useImStore(({ messageWindows }) => messageWindows[conversationId]?.status !== 'error');
  const [index, setIndex] = useState(0);
  const load = () => void useImStore.getState().loadGroupMessagePins(conversationId);
  // The pins are removed when Messages restart, even for the open thread.
  const isMissing = !window;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `load` depends only on the conversation
  useEffect(() => {
    if (hasThread) load();
  }, [conversationId, hasThread, isMissing]);

  const pins = window?.items ?? [];
  const count = pins.length;
  const shown = Math.min(index, count - 1);
  const pin = pins[shown];
  if (!pin && window?.status === 'error' && hasThread) {
    return (
      <div className="qv-im-pins">
        <LoadFailure text={t('messages.group.pin.load_failed')} onRetry={load} />
      </div>
    );
  }
  if (!pin) return null;
  const { message } = pin;
  const writer = nameOf(message.sender).split(' ')[0];
  const jumpLabel = t('messages.group.pin.jump', { current: shown + 1, total: count });
  const move = (step: number) => setIndex((shown + step + count) % count);
  return (
    <section className="qv-im-pins" aria-label={t('messages.group.pin.region')}>
      <button
        type="button"
        className="qv-im-pin-jump"
        aria-label={`${jumpLabel} ${writer}: ${message.content.fallback_text}`}
        onClick={() => {
          void jumpInThread(conversationId, message.id);
          move(1);
        }}
      >
        <AppIcon name="pin" size={14} strokeWidth={1.8} />
        <b dir="auto">{writer}</b>
        <span className="qv-truncate" dir="auto">
          {message.content.fallback_text}
        </span>
      </button>
      {count > 1 && (
        <>
          <span className="qv-im-pins-place">
            {t('messages.media.viewer_count', { current: shown + 1, total: count })}
          </span>
          <TooltipIconButton
            label={t('messages.group.pin.previous')}
            icon="chevronUp"
            iconSize={15}
            className="qv-icon-button qv-icon-button--small"
            onClick={() => move(1)}
          />
          <TooltipIconButton
            label={t('messages.group.pin.next')}
            icon="chevronDown"
            iconSize={15}
            className="qv-icon-button qv-icon-button--small"
            onClick={() => move(-1)}
          />
        </>
      )}
    </section>
  );
}
