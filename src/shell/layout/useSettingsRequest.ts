import { useEffect, useState } from 'react';
import { OPEN_SETTINGS_EVENT, resolveSettingsPageRequest, type SettingsPlace } from '../openSettings';

/** Whether the settings are open, and on which page somebody asked for them. */
export function useSettingsRequest() {
  const [isOpen, setIsOpen] = useState(false);
  const [place, setPlace] = useState<SettingsPlace>({ page: 'general' });

  useEffect(() => {
    const onOpen = (event: Event) => {
      const { page, section } = (event as CustomEvent<Partial<SettingsPlace> | null>).detail ?? {};
      setPlace({ page: resolveSettingsPageRequest(page), section });
      setIsOpen(true);
    };
    window.addEventListener(OPEN_SETTINGS_EVENT, onOpen);
    return () => window.removeEventListener(OPEN_SETTINGS_EVENT, onOpen);
  }, []);

  return { isOpen, place, close: () => setIsOpen(false) };
}
