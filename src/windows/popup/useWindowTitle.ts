import { useEffect } from 'react';

/** Sets the title, which screen readers announce when the window gets the focus. */
export function useWindowTitle(title: string): void {
  useEffect(() => {
    document.title = title;
  }, [title]);
}
