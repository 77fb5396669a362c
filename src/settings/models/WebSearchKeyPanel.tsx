/*
 * Joins the shared header and key form for the single search key. The hook supplies the state and
 * the actions, and both parts receive the same work value, so an action started in one also locks
 * or marks the other.
 */
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { KeyForm } from './KeyForm';
import { KeyHeader } from './KeyHeader';
import { SEARCH_SERVICE_NAME, useSearchKeySettings } from './useSearchKeySettings';

/** The key for the search service, for models that can't search the web themselves. */
export function WebSearchKeyPanel() {
  const { t } = useLocale();
  // No config is passed on as for a provider: isStored alone decides whether the button to
  // disconnect appears.
  const { apiKey, isEdited, isStored, status, work, outcome, edit, verify, disconnect } = useSearchKeySettings();
  return (
    <div>
      <KeyHeader
        icon={<AppIcon name="globe" size={22} />}
        title={t('chat.input.plus.web_search')}
        description={t('chat.input.web_search_tooltip')}
        disconnectQuestion={t('settings.models.disconnect_search_confirm', { provider: SEARCH_SERVICE_NAME })}
        websiteUrl="https://tavily.com"
        status={status}
        isStored={isStored}
        work={work}
        onDisconnect={disconnect}
      />
      <KeyForm
        docsUrl="https://app.tavily.com"
        placeholder="tvly-..."
        apiKey={apiKey}
        isEdited={isEdited}
        work={work}
        outcome={outcome}
        onChange={edit}
        onVerify={verify}
      />
    </div>
  );
}
