import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { REVEAL_CHAT_EVENT } from '../../chat/revealChat';
import { useAppAreaStore } from '../../places/appAreaStore';
import { OPEN_SETTINGS_EVENT, resolveSettingsPageRequest, type SettingsPlace } from '../../places/openSettings';

/** Returns whether the settings are open, and which of their pages was requested. */
export function useSettingsRequest() {
  const [stage, setStage] = useState<'closed' | 'opening' | 'shown'>('closed');
  const [place, setPlace] = useState<SettingsPlace>({ page: 'general' });

  useEffect(() => {
    const onOpen = (event: Event) => {
      const { page, section } = (event as CustomEvent<Partial<SettingsPlace> | null>).detail ?? {};
      // Renders before the next key press, so that Escape closes the settings at once. React treats only the browser's
      // own events as urgent, and it can't render synchronously during its own work.
      queueMicrotask(() =>
        flushSync(() => {
          setPlace({ page: resolveSettingsPageRequest(page), section });
          setStage((current) => (current === 'closed' ? 'opening' : current));
        }),
      );
    };
    const onReveal = () => {
      useAppAreaStore.getState().openWorkspace();
      setStage('closed');
    };
    window.addEventListener(OPEN_SETTINGS_EVENT, onOpen);
    window.addEventListener(REVEAL_CHAT_EVENT, onReveal);
    return () => {
      window.removeEventListener(OPEN_SETTINGS_EVENT, onOpen);
      window.removeEventListener(REVEAL_CHAT_EVENT, onReveal);
    };
  }, []);

  return {
    isOpen: stage !== 'closed',
    place,
    // The user may have closed them in the meantime.
    onShown: () => setStage((current) => (current === 'closed' ? current : 'shown')),
    close: () => setStage('closed'),
    /**
     * Whether the page behind the settings must be inert. Otherwise a screen reader would read the whole chat before
     * the settings. Not `aria-hidden`: after that, the screen reader Orca is silent on many buttons of the page.
     */
    isPageCovered: stage === 'shown',
  };
}
