/*
 * Asks for one secret and hands it to connectWithToken of the connectors store. The token lives in
 * local state while the dialog is mounted, which is as long as tokenPromptId matches a connector
 * in the list of ConnectorsPage.
 */
import { useState } from 'react';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import { useLocale } from '../../i18n/localeStore';
import { FormDialog } from '../../kit/dialogs/FormDialog';
import type { ShownConnector } from './listConnectors';

/** Asks for the key or token of an app, which is stored only in the cloud. */
export function TokenDialog({ connector: { id, name } }: { connector: ShownConnector }) {
  const { t } = useLocale();
  const [token, setToken] = useState('');
  const { closeTokenPrompt, connectWithToken } = useConnectorsStore.getState();
  return (
    <FormDialog
      title={t('connectors.token_dialog.title', { name })}
      message={t('connectors.token_dialog.desc')}
      submitLabel={t('connectors.action.connect')}
      canSubmit={token.trim() !== ''}
      onSubmit={() => {
        // The connector itself shows the progress and the result.
        void connectWithToken(id, token);
        // Reports success without waiting for the connection, so a later failure isn't shown in
        // this dialog.
        return true;
      }}
      width={380}
      onClose={closeTokenPrompt}
    >
      <input
        className="qv-field"
        type="password"
        autoComplete="off"
        data-initial-focus
        value={token}
        placeholder={t('connectors.token_dialog.placeholder')}
        aria-label={t('connectors.token_dialog.placeholder')}
        onChange={(event) => setToken(event.target.value)}
      />
    </FormDialog>
  );
}
