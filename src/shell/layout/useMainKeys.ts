import { useEffect } from 'react';
import { ignoreHeldPress } from '../../kit/ignoreHeldPress';

const SCROLLING_KEYS = [' ', 'ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End'];

/** Handles keys in the main column that are held too long, or pressed while the column has the focus as a whole. */
export function useMainKeys(): void {
  useEffect(() => {
    const main = document.querySelector('main');
    const listening = new AbortController();
    const { signal } = listening;
    // Holding Enter must not delete one row after the other.
    main?.addEventListener('keydown', ignoreHeldPress, { signal, capture: true });
    // These keys scroll what is around the focus. If nothing has it, they scroll the text that the user has clicked.
    const scrollText = ({ target, key }: KeyboardEvent) => {
      if (target === main && SCROLLING_KEYS.includes(key)) main?.blur();
    };
    main?.addEventListener('keydown', scrollText, { signal });
    return () => listening.abort();
  }, []);
}
