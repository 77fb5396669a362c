import { useChatStore } from '../../chat/chatStore';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { openSettings } from '../../places/openSettings';
import type { ComposerSurface } from '../useComposerSurface';

/** Switches web search on or off. If it still needs a key, shows the user where to enter one. */
export function toggleWebSearch({ needsSearchKey }: Pick<ComposerSurface, 'needsSearchKey'>): void {
  if (needsSearchKey) {
    const action = { label: t('settings.title'), onClick: () => openSettings('models', 'web-search') };
    showToast(t('web_search.not_configured'), 'info', { action });
  } else {
    const { webSearchEnabled, setWebSearchEnabled } = useChatStore.getState();
    setWebSearchEnabled(!webSearchEnabled);
  }
}
