/*
 * Draws one activity of the mascot as a bar with an indicator, a text and buttons. The
 * presentation decides what is shown: its indicator selects the icon and whether the activity can
 * still be stopped, and its mode and status select the label. The target is not interpreted here,
 * but handed to the desktop bridge when a button is clicked. The component keeps no state, so the
 * bar changes only when its props or the language do.
 */
import type { MascotActivityTarget, MascotPresentation } from '../../../common/bridge/bridgeTypes';
import { useLocale } from '../../i18n/localeStore';
import { type LabelKey, t } from '../../i18n/translate';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { translateWork } from '../../work/translateWork';
import { InlineMarkdown } from './InlineMarkdown';
import './ActivityBar.css';

/**
 * Null stands for the drawn square, which has no icon name. The key type requires an entry for
 * each indicator.
 */
const INDICATOR_ICONS: Record<MascotPresentation['indicator'], AppIconName | null> = {
  busy: 'loading',
  waiting: 'loading',
  paused: 'pause',
  done: 'check',
  error: 'error',
  stopped: null,
};

/**
 * Used in chat mode only. A status without an entry here falls back to the labels for work in
 * statusLabel.
 */
const CHAT_STATUSES: Record<string, LabelKey> = {
  thinking: 'chat.streaming.thinking',
  searching: 'web_search.searching',
  'creating-image': 'chat.imagine.generating',
  completed: 'notification.response_complete.title',
  failed: 'notification.response_error.title',
  stopped: 'chat.streaming.generation_stopped',
  responding: 'committee.response.streaming',
  waiting: 'chat.activity.waiting',
};

interface ActivityBarProps {
  presentation: MascotPresentation;
  target: MascotActivityTarget;
}

/** The bar below the mascot: the current turn, with buttons that open and stop it. */
export function ActivityBar({ presentation, target }: ActivityBarProps) {
  const { locale } = useLocale();
  const { title, detail, indicator, mode } = presentation;
  const status = statusLabel(presentation, locale);
  // Paused and waiting activities count as running, so they keep their stop button.
  const isRunning = !['done', 'error', 'stopped'].includes(indicator);
  const icon = INDICATOR_ICONS[indicator];
  const isBusy = icon === 'loading';
  // Without the bridge a click does nothing. A rejected call is ignored, so it doesn't surface as
  // an unhandled rejection.
  const open = () => void window.desktopZibboAPI?.openActivity(target).catch(() => {});
  const stop = () => void window.desktopZibboAPI?.stopActivity(target).catch(() => {});
  const openLabel = t('settings.pet.open_activity');
  // The detail takes the place of the status in the visible text, so the hidden status element and
  // the button's label still give the status to screen readers. `|| undefined` leaves out the
  // data-thinking attribute, where false would be written as the text "false".
  return (
    <section
      className="desktop-zibbo__activity-bar"
      data-indicator={indicator}
      data-mode={mode}
      data-thinking={presentation.status === 'thinking' || undefined}
    >
      <span className="desktop-zibbo__activity-indicator">
        {icon ? <AppIcon name={icon} size={15} className={isBusy ? 'qv-spin' : undefined} /> : <StopSquare />}
      </span>
      <button
        type="button"
        id="desktop-zibbo-activity-copy"
        dir="auto"
        title={openLabel}
        aria-label={`${openLabel}: ${title}. ${status}`}
        onClick={open}
      >
        <b className="qv-truncate">{title}</b>
        <span className="desktop-zibbo__activity-dot"> ·</span>
        <span className="desktop-zibbo__activity-detail" dir="auto">
          <span className="desktop-zibbo__activity-markdown">{detail ? <InlineMarkdown text={detail} /> : status}</span>
        </span>
      </button>
      <span className="qv-visually-hidden" role="status">{`${title}. ${status}`}</span>
      <button type="button" className="qv-icon-button" title={openLabel} aria-label={openLabel} onClick={open}>
        <AppIcon name="reply" size={15} />
      </button>
      {isRunning && (
        <button
          type="button"
          className="qv-icon-button"
          title={t('settings.pet.stop_activity')}
          aria-label={t('settings.pet.stop_activity')}
          onClick={stop}
        >
          <StopSquare />
        </button>
      )}
    </section>
  );
}

/**
 * Serves both as the indicator of a stopped activity and as the symbol on the stop button.
 */
function StopSquare() {
  return <span className="desktop-zibbo__activity-square" />;
}

/**
 * Outside chat mode, 'failed' becomes the key `run.status.failed`; in chat mode it uses the table
 * above. Thinking has a key of its own in both cases.
 */
function statusLabel({ mode, status }: MascotPresentation, locale: string): string {
  const key = CHAT_STATUSES[status];
  const label =
    mode === 'chat' && key
      ? t(key)
      : translateWork(locale, status === 'thinking' ? 'live.thinking' : `run.status.${status}`);
  // Translations may or may not end in dots: "Thinking" becomes "Thinking…", while "Thinking..."
  // stays as it is.
  return status === 'thinking' && !/(…|\.\.\.)$/.test(label) ? `${label}…` : label;
}
