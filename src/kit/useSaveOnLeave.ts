import { useEffect, useEffectEvent } from 'react';

/**
 * Calls `save` when a component unmounts or the page closes. For fields that are saved when they lose the focus: a
 * shortcut to another page, or quitting the app, removes the field before that.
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
