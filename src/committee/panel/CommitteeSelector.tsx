/*
 * Shows the floating dialog in which the user puts together the panel, rendered into the
 * document's body. The hook `useCommitteePanel` supplies the current panel and the models on
 * offer; the rows write to the committee store, and the changed selection comes back through the
 * hook as a new panel. Header, presets, rows and options therefore hold no copy of the selection
 * here. With nothing on offer, a short notice replaces everything below the header, but the mode
 * can still be turned off.
 */
import type { KeyboardEvent } from 'react';
import { createPortal, flushSync } from 'react-dom';
import { ModelBadge } from '../../chat/models/ModelBadge';
import { groupByProvider } from '../../chat/models/modelLists';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { providerUiDisplayName } from '../../chat/models/providerIdentity';
import { PROVIDER_ENTRIES } from '../../chat/providers/providers';
import { COMMITTEE_MAX_MODELS, COMMITTEE_MIN_MODELS } from '../../foundation/messageParts/committee';
import type { ModelDescriptor } from '../../foundation/records/model';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { isTextField } from '../../kit/isTextField';
import { isWritingKey } from '../../kit/isWritingKey';
import { useFloatingMenu } from '../../kit/menus/useFloatingMenu';
import { HelpTip } from '../../kit/tooltips/HelpTip';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeOptions } from './CommitteeOptions';
import { CommitteePresets } from './CommitteePresets';
import { useCommitteePanel } from './useCommitteePanel';
import './CommitteeSelector.css';

/**
 * Heights and distances are in pixels. The popover's limit stays between `MIN_HEIGHT` and
 * `MAX_HEIGHT`, whatever room the window has.
 */
const MAX_HEIGHT = 480;
const MIN_HEIGHT = 160;
const GAP = 6;
/** The top bar moves the window and receives all clicks there, so the selector must not overlap it. */
const TOP_BAR_HEIGHT = 52;
const MARGIN = 8;

/** Some providers have a shorter name here than in the rest of the app. */
const COMMITTEE_PROVIDER_LABELS: ReadonlyMap<string, string | undefined> = new Map(
  PROVIDER_ENTRIES.map(([id, { shortName }]) => [id, shortName]),
);

/**
 * `anchor` must be in the document when this renders, since its position on screen is measured to
 * get the height limit.
 */
interface CommitteeSelectorProps {
  anchor: HTMLElement;
  onClose: () => void;
}

/**
 * The popover for choosing the panel. Its list of models scrolls. If there is too little room even for that, the whole
 * popover scrolls.
 */
export function CommitteeSelector({ anchor, onClose }: CommitteeSelectorProps) {
  const { t } = useLocale();
  // Read without subscribing, because only an action is needed here. The values that change come
  // from `useCommitteePanel`, which does subscribe.
  const { setCommitteeMode } = useCommitteeStore.getState();
  const { panel, offered } = useCommitteePanel();
  const menuProps = useFloatingMenu({
    anchor,
    side: 'top',
    gap: GAP,
    height: { max: maxHeightBeside(anchor), min: MIN_HEIGHT },
    onClose,
  });

  /**
   * Closes the popover before letters, which are the question for the panel. Taken for the name of a row, as in menus,
   * they could lead to "Turn off", which the next space would press.
   */
  function onKeyDown(event: KeyboardEvent<HTMLDivElement>) {
    // A letter typed into a text field of the popover, or a key that a child has already handled,
    // must not close it. `flushSync` makes React apply the state changes of `onClose` before this
    // handler returns; with ordinary batching, the popover could still be mounted then. The
    // event's default action isn't prevented here.
    const isQuestion = isWritingKey(event.nativeEvent) && !isTextField(event.target) && !event.defaultPrevented;
    if (isQuestion) flushSync(onClose);
    else menuProps.onKeyDown?.(event);
  }

  // In the body, no ancestor of the anchor can clip the popover. React events still bubble to the
  // parents in the component tree, not to those in the DOM.
  return createPortal(
    <div
      {...menuProps}
      onKeyDown={onKeyDown}
      role="dialog"
      aria-label={t('committee.title')}
      className="qv-menu qv-menu--solid qv-committee-selector"
    >
      <div className="qv-committee-selector-header">
        <h2>{t('committee.title')}</h2>
        <HelpTip tip={t('committee.title_help')} />
        {offered.length > 0 && (
          <span
            className={panel.length < COMMITTEE_MIN_MODELS ? 'qv-committee-count is-short' : 'qv-committee-count'}
            title={t('committee.select_models_hint', { count: COMMITTEE_MAX_MODELS })}
          >
            {panel.length}/{COMMITTEE_MAX_MODELS}
          </span>
        )}
        <Button variant="quiet" size="small" onClick={() => setCommitteeMode(false)}>
          {t('committee.disable')}
        </Button>
      </div>
      {offered.length > 0 ? (
        <>
          <CommitteePresets panel={panel} />
          <div className="qv-committee-models scrollbar-in-menu">
            {groupByProvider(offered).map(({ provider, models }) => (
              // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be a part of a scrolling list
              <div key={provider} role="group" aria-label={providerLabel(provider)}>
                <h3 className="qv-group-title">{providerLabel(provider)}</h3>
                {models.map((model) => (
                  <PanelModelRow key={model.id} model={model} panel={panel} />
                ))}
              </div>
            ))}
          </div>
          <CommitteeOptions panel={panel} />
        </>
      ) : (
        <p className="qv-committee-empty">{t('committee.no_available_models')}</p>
      )}
    </div>,
    document.body,
  );
}

function providerLabel(provider: string): string {
  // `get` returns undefined both for an unknown provider and for one without a short name, so a
  // single fallback covers both.
  return COMMITTEE_PROVIDER_LABELS.get(provider) ?? providerUiDisplayName(provider);
}

/**
 * Gives the limit for the roomier side of the anchor. With the anchor from 600 to 640 in a window
 * 800 high, there are 534 above and 146 below, so the result is cut to 480. With 84 above and 96
 * below, it is raised to 160, more than either side has.
 */
function maxHeightBeside(anchor: HTMLElement): number {
  const { top, bottom } = anchor.getBoundingClientRect();
  const roomAbove = top - GAP - TOP_BAR_HEIGHT - MARGIN;
  const roomBelow = window.innerHeight - bottom - GAP - MARGIN;
  return Math.min(MAX_HEIGHT, Math.max(MIN_HEIGHT, roomAbove, roomBelow));
}

function PanelModelRow({ model, panel }: { model: ModelDescriptor; panel: readonly ModelDescriptor[] }) {
  const { t } = useLocale();
  const { addModel, removeModel } = useCommitteeStore.getState();
  // Compares objects, not IDs. This works because `useCommitteePanel` puts the panel's own object
  // into the offered list wherever both stand for the same model. Rows built from copies would all
  // look unselected.
  const isOnPanel = panel.includes(model);
  // A full panel disables just the rows that would add a model. Those on the panel stay enabled,
  // or nobody could make room.
  const isRefused = !isOnPanel && panel.length >= COMMITTEE_MAX_MODELS;
  return (
    <button
      type="button"
      className="qv-menu-item"
      aria-pressed={isOnPanel}
      disabled={isRefused}
      title={isRefused ? t('committee.max_models_warning', { count: COMMITTEE_MAX_MODELS }) : undefined}
      onClick={() => (isOnPanel ? removeModel(model.id) : addModel(model.id))}
    >
      <ProviderIcon provider={model.provider} size={15} />
      <span className="qv-truncate">{model.displayName}</span>
      {model.badge && <ModelBadge badge={model.badge} />}
      <span className="qv-committee-space" />
      {isOnPanel ? (
        <AppIcon name="check" size={15} className="qv-menu-item-check" />
      ) : (
        <AppIcon name="plus" size={14} />
      )}
    </button>
  );
}
