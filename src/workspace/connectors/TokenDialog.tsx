import { type FormEvent, useId, useState } from 'react';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import type { ShownConnector } from './listConnectors';

/** For apps that are connected with a key or token. It goes to the cloud and is kept nowhere else. */
export function TokenDialog({ connector: { id, name } }: { connector: ShownConnector }) {
  const { t } = useLocale();
  const titleId = useId();
  const [token, setToken] = useState('');
  const { closeTokenPrompt, connectWithToken } = useConnectorsStore.getState();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void connectWithToken(id, token);
  };
  return (
    <Dialog labelledBy={titleId} width={380} onClose={closeTokenPrompt}>
      <form onSubmit={submit}>
        <h2 id={titleId} className="qv-dialog-title">
          {t('connectors.token_dialog.title', { name })}
        </h2>
        <p className="qv-dialog-message">{t('connectors.token_dialog.desc')}</p>
        <input
          className="qv-field qv-connector-field"
          type="password"
          autoComplete="off"
          data-initial-focus
          value={token}
          placeholder={t('connectors.token_dialog.placeholder')}
          aria-label={t('connectors.token_dialog.placeholder')}
          onChange={(event) => setToken(event.target.value)}
        />
        <div className="qv-dialog-actions">
          <Button onClick={closeTokenPrompt}>{t('common.cancel')}</Button>
          <Button type="submit" variant="primary" disabled={!token.trim()}>
            {t('connectors.action.connect')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
