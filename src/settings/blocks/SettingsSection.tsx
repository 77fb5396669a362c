import { type ReactNode, useId } from 'react';
import { HelpTip } from '../../kit/tooltips/HelpTip';
import './SettingsSection.css';

interface SettingsSectionProps {
  title?: ReactNode;
  /** Behind a question mark beside the title, and no part of its name. */
  help?: string;
  description?: ReactNode;
  /** A name under which other screens can ask for this section. */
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
