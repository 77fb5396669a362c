import { useEffect, useEffectEvent } from 'react';

/**
 * For a field that is saved when it loses the focus. A key that leads to another page takes it away before that, and so
 * does the end of the app.
 */
export function useSaveOnLeave(save: () => void): void {
  const leave = useEffectEvent(save);
  useEffect(() => {
    const onPageHide = () => leave();
    window.addEventListener('pagehide', onPageHide);
    return () => {
      window.removeEventListener('pagehide', onPageHide);
      leave();
    };
  }, []);
}
