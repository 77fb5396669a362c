import { useEffect } from 'react';

/** What screen readers say when the window gets the keyboard. */
export function useWindowTitle(title: string): void {
  useEffect(() => {
    document.title = title;
  }, [title]);
}
