/*
 * Shows a button for committee mode and anchors the selector to it. Two flags in the committee
 * store give three states: off, on with the selector collapsed, and on with the selector open. The
 * button and the selector share `close`, so both leave the selector by the same rule.
 */
import { useState } from 'react';
import { COMMITTEE_MIN_MODELS } from '../../foundation/messageParts/committee';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeSelector } from './CommitteeSelector';
import { ProviderRoster } from './ProviderRoster';
import { useCommitteePanel } from './useCommitteePanel';
import './CommitteeChip.css';

/** Turns on committee mode for the next question, and shows the models of the panel. `compact` hides the label. */
export function CommitteeChip({ compact = false }: { compact?: boolean }) {
  const { t } = useLocale();
  const isOn = useCommitteeStore((state) => state.isCommitteeMode);
  const isOpen = useCommitteeStore((state) => state.isCommitteeMode && !state.selectorCollapsed);
  const { setCommitteeMode, setSelectorCollapsed } = useCommitteeStore.getState();
  const { panel } = useCommitteePanel();
  // Kept in state instead of a ref, because setting it renders again. If the selector is already
  // open on the first render, it appears as soon as its anchor exists.
  const [chip, setChip] = useState<HTMLButtonElement | null>(null);
  // Counts the models of the resolved panel. With a minimum of two, a panel of one is short: the
  // chip shows the warning, and closing turns the mode off.
  const isShort = isOn && panel.length < COMMITTEE_MIN_MODELS;
  const warning = t('committee.min_models_warning');

  function close() {
    if (isShort) setCommitteeMode(false);
    else setSelectorCollapsed(true);
  }
  function press() {
    if (!isOn) setCommitteeMode(true);
    else if (isOpen) close();
    else setSelectorCollapsed(false);
  }

  return (
    <>
      <TooltipButton
        ref={setChip}
        className="qv-chip qv-committee-chip"
        aria-label={isShort ? `${t('committee.toggle')}: ${warning}` : t('committee.toggle')}
        aria-pressed={isOn}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        tooltip={isOpen ? '' : t('committee.toggle_tooltip')}
        tooltipOptions={{ placement: 'above' }}
        onClick={press}
      >
        <AppIcon name="scale" size={14} />
        {!compact && <span>{t('committee.chip')}</span>}
        {isOn && panel.length > 0 && <ProviderRoster models={panel} tileSize={16} overlap={5} />}
        {isShort && <span className="qv-committee-warning-dot" title={warning} />}
      </TooltipButton>
      {isOpen && chip && <CommitteeSelector anchor={chip} onClose={close} />}
    </>
  );
}
