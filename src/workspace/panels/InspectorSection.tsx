/*
 * Provides the building blocks of the inspector: a section that its heading opens and closes, and
 * a row with a label and a value. Each section holds its own open state, which starts as open and
 * is lost when the section unmounts. Closing only hides the content, so the children stay mounted
 * and keep their state.
 */
import { type ReactNode, useId, useState } from 'react';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';

interface InspectorSectionProps {
  title: string;
  icon: AppIconName;
  /**
   * Zero is shown as a count. Only undefined hides it.
   */
  count?: number;
  /** Shown beside the title. A click on it doesn't collapse the section. */
  trailing?: ReactNode;
  children: ReactNode;
}

export function InspectorSection({ title, icon, count, trailing, children }: InspectorSectionProps) {
  const [isOpen, setIsOpen] = useState(true);
  // Ties the button to the content it controls, and stays unique with several sections on the
  // page.
  const contentId = useId();
  return (
    <section className="qv-inspector-section">
      <h3 className="qv-inspector-heading">
        <button type="button" aria-expanded={isOpen} aria-controls={contentId} onClick={() => setIsOpen(!isOpen)}>
          <AppIcon name={icon} size={14} className="qv-inspector-icon" />
          {title}
          {count !== undefined && <span className="qv-inspector-caption">· {count}</span>}
          <AppIcon name="chevronRight" size={12} className="qv-inspector-chevron" />
        </button>
        {trailing}
      </h3>
      <div id={contentId} className="qv-inspector-content" hidden={!isOpen}>
        {children}
      </div>
    </section>
  );
}

/**
 * Renders a `dt` and a `dd`, so it has to be placed inside a `dl`.
 */
export function InspectorRow({ label, value, bold }: { label: string; value: ReactNode; bold?: boolean }) {
  return (
    <div className={bold ? 'qv-inspector-row is-bold' : 'qv-inspector-row'}>
      <dt>{label}</dt>
      <dd className="qv-truncate">{value}</dd>
    </div>
  );
}
