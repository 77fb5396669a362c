import { type ReactNode, useId } from 'react';
import './SettingsSection.css';

interface SettingsSectionProps {
  title?: ReactNode;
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
        <h2 id={titleId} className="qv-section-title">
          {title}
        </h2>
      )}
      {description && <p className="settings-description">{description}</p>}
      <div className={surface === 'card' ? 'settings-section-card' : 'settings-section-plain'}>{children}</div>
      {note && <p className="settings-section-note">{note}</p>}
    </section>
  );
}
