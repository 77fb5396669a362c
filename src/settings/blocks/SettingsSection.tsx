import { type ReactNode, useId } from 'react';
import { HelpTip } from '../../kit/tooltips/HelpTip';
import './SettingsSection.css';

interface SettingsSectionProps {
  title?: ReactNode;
  /** Shown at a question mark beside the title. It isn't part of the section's accessible name. */
  help?: string;
  description?: ReactNode;
  /** The name by which other screens can request this section. */
  anchor?: string;
  /** A card draws a line between its rows. */
  surface?: 'card' | 'plain';
  /** Small print below the card. */
  note?: ReactNode;
  children: ReactNode;
}

/** A titled part of a settings page. */
export function SettingsSection({
  title,
  help,
  description,
  anchor,
  surface = 'card',
  note,
  children,
}: SettingsSectionProps) {
  const titleId = useId();
  return (
    <section aria-labelledby={title ? titleId : undefined} data-section={anchor} className="settings-section">
      {title && (
        <h2 aria-labelledby={titleId} className="qv-section-title">
          <span id={titleId}>{title}</span> {help && <HelpTip tip={help} />}
        </h2>
      )}
      {description && <p className="settings-description">{description}</p>}
      <div className={surface === 'card' ? 'settings-section-card' : 'settings-section-plain'}>{children}</div>
      {note && <p className="settings-section-note">{note}</p>}
    </section>
  );
}
