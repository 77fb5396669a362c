import { useEffect, useRef } from 'react';
import { announce } from '../../kit/announce';
import { isTextField } from '../../kit/isTextField';
import { type Route, routeToPath } from '../navigation/routes';

/** Gives the page time to load. */
const DELAY_MS = 300;

/**
 * Lets a screen reader say the title of a page that has opened, because the focus usually stays on the button that
 * opened it. Pages where the user writes say their field instead, which has the focus.
 */
export function useSpokenPage(shown: Route): void {
  const path = routeToPath(shown);
  const lastPath = useRef(path);
  useEffect(() => {
    if (path === lastPath.current) return;
    lastPath.current = path;
    const timer = setTimeout(() => {
      const title = document.querySelector('main h1')?.textContent;
      if (title && !isTextField(document.activeElement)) announce(title);
    }, DELAY_MS);
    return () => clearTimeout(timer);
  }, [path]);
}
