/*
 * Shows a form for a custom tool server and passes the entries to the connectors store. The
 * entries live in one local state object, from which each render works out whether the form can be
 * submitted. FormDialog gets addCustomConnector for submitting, selectConnector for when that is
 * done, and closeAddModal for closing.
 */
import { useState } from 'react';
import type { NewCustomConnector } from '../../connectors/connectorsState';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import { useLocale } from '../../i18n/localeStore';
import { FormDialog } from '../../kit/dialogs/FormDialog';
import { SegmentedControl } from '../../kit/SegmentedControl';

/**
 * The shared initial value. It isn't mutated, since change builds a new object.
 */
const EMPTY: NewCustomConnector = { name: '', url: '', authType: 'none', secret: '' };

/** Adds one of the user's own tool servers. */
export function AddConnectorDialog() {
  const { t } = useLocale();
  const [connector, setConnector] = useState(EMPTY);
  // Read without subscribing: these are actions, so changes of the store needn't render the dialog
  // again.
  const { addCustomConnector, closeAddModal, selectConnector } = useConnectorsStore.getState();
  // Merges into the connector of this render, so two calls in one event would lose the first
  // change. Each field calls it once per event.
  const change = (changes: Partial<NewCustomConnector>) => setConnector({ ...connector, ...changes });
  // Switching to 'none' disables the secret field but keeps its text in the state, so switching
  // back restores it. On submit, the text is replaced by '' if no secret is needed: 'abc' typed
  // for 'token' isn't sent along with 'none'.
  const needsSecret = connector.authType !== 'none';
  // The name isn't required here. A secret of spaces alone counts as missing.
  const isComplete = isServerAddress(connector.url) && (!needsSecret || connector.secret.trim() !== '');

  return (
    <FormDialog
      title={t('connectors.custom.title')}
      message={t('connectors.custom.subtitle')}
      submitLabel={t('connectors.custom.add')}
      cancelLabel={t('connectors.custom.cancel')}
      canSubmit={isComplete}
      // Returns null if the cloud is no longer available. The dialog then stays open, and keeps what was entered.
      onSubmit={() => addCustomConnector({ ...connector, secret: needsSecret ? connector.secret : '' })}
      onDone={selectConnector}
      onClose={closeAddModal}
    >
      <label>
        <span className="qv-field-label">{t('connectors.custom.name')}</span>
        <input
          className="qv-field"
          data-initial-focus
          value={connector.name}
          placeholder={t('connectors.custom.name_placeholder')}
          onChange={(event) => change({ name: event.target.value })}
        />
      </label>
      <label>
        <span className="qv-field-label">{t('connectors.custom.url')}</span>
        <input
          className="qv-field"
          type="url"
          value={connector.url}
          placeholder={t('connectors.custom.url_placeholder_mcp')}
          onChange={(event) => change({ url: event.target.value })}
        />
      </label>
      <div>
        <span className="qv-field-label">{t('connectors.custom.auth')}</span>
        <SegmentedControl
          ariaLabel={t('connectors.custom.auth')}
          value={connector.authType}
          onChange={(authType) => change({ authType })}
          segments={[
            { value: 'none', label: t('connectors.custom.auth_none') },
            { value: 'api_key', label: t('connectors.custom.auth_key') },
            { value: 'token', label: t('connectors.custom.auth_token') },
          ]}
        />
      </div>
      <label>
        <span className="qv-field-label">{t('connectors.custom.secret')}</span>
        <input
          className="qv-field"
          type="password"
          autoComplete="off"
          disabled={!needsSecret}
          value={connector.secret}
          placeholder={t('connectors.custom.secret_placeholder')}
          onChange={(event) => change({ secret: event.target.value })}
        />
      </label>
    </FormDialog>
  );
}

/**
 * canParse has to come first, because new URL throws on text it can't parse. The protocol includes
 * its colon, so the pattern does too. 'server:3000' can be parsed, but with 'server:' as its
 * protocol, and is refused.
 */
const isServerAddress = (text: string) => URL.canParse(text.trim()) && /^https?:$/.test(new URL(text.trim()).protocol);
