import { useConnectorsStore } from '../../connectors/connectorsStore';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';

/** Where an outside app asks for permission, the browser comes back with the answer in the address. */
export function tellConnectorReturn(): void {
  const address = new URL(window.location.href);
  const status = address.searchParams.get('connector_status');
  if (status === null) return;
  address.searchParams.delete('connector_status');
  address.searchParams.delete('connector_reason');
  // Loading the page again must not tell it again.
  window.history.replaceState(null, '', address);
  if (status === 'connected') {
    showToast(t('connectors.cloud.oauth_return_ok'), 'success');
    void useConnectorsStore.getState().hydrateCloud();
  } else showToast(t('connectors.cloud.oauth_return_failed'), 'error');
}
