import type { ReactNode } from 'react';
import './ButtonPlace.css';

/**
 * Put this around a button that disappears when it is pressed, if the press focuses a text field beside it. Render it
 * even while it is empty.
 * Without it, the screen reader Orca mistakes the field for the replacement of the button. It then doesn't announce the
 * field, and takes the letters typed there for its own commands.
 */
export function ButtonPlace({ children }: { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: this isn't a group of form fields
    <span role="group" className="qv-button-place">
      {children}
    </span>
  );
}
