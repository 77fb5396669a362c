import { ConnectorLogo } from '../../connectors/ConnectorLogo';
import { useConnectorsStore } from '../../connectors/connectorsStore';
import type { ConnectorConnection } from '../../foundation/api/connectorsApi';
import { MAX_CONNECTOR_REFERENCES } from '../../foundation/messageParts/connectorReferences';
import { useLocale } from '../../i18n/localeStore';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuDivider } from '../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { useComposer } from '../composerContext';
import { referenceTarget } from './useReferenceableApps';
import './ConnectorReferencePicker.css';

interface ConnectorReferencePickerProps {
  anchorEl: Element;
  connections: readonly ConnectorConnection[];
  onClose: () => void;
}

/** The menu of connected apps. Inserts the name of the chosen one at the caret. */
export function ConnectorReferencePicker({ anchorEl, connections, onClose }: ConnectorReferencePickerProps) {
  const { t } = useLocale();
  const { editor, focusText } = useComposer();
  const references = editor.current?.getSubmissionSnapshot().references ?? [];
  const isFull = references.length >= MAX_CONNECTOR_REFERENCES;
  return (
    <PopoverMenu
      anchorEl={anchorEl}
      minWidth={268}
      solid
      ariaLabel={t('connectors.reference.picker_title')}
      onClose={onClose}
    >
      <p className="qv-menu-heading">{t('connectors.reference.picker_title')}</p>
      <p className="qv-app-menu-note">
        {isFull
          ? t('connectors.reference.limit', { count: MAX_CONNECTOR_REFERENCES })
          : connections.length > 0
            ? t('connectors.reference.picker_hint')
            : t('connectors.reference.empty')}
      </p>
      {connections.map((connection) => {
        const isReferenced = references.some(({ connectionId }) => connectionId === connection.id);
        return (
          <PopoverMenuItem
            key={connection.id}
            label={
              <span className="qv-app-menu-name">
                <ConnectorLogo logoId={connection.connector_id} size={18} />
                {connection.display_name}
              </span>
            }
            hint={connection.tool_count > 0 && t('connectors.arm.tools', { count: connection.tool_count })}
            checked={isReferenced || undefined}
            isSwitch
            disabled={isReferenced || isFull}
            onClick={() => {
              onClose();
              editor.current?.insertConnectorReference(referenceTarget(connection));
              focusText();
            }}
          />
        );
      })}
      <PopoverMenuDivider />
      <PopoverMenuItem
        icon="connectors"
        label={t('connectors.reference.manage')}
        onClick={() => {
          onClose();
          // Otherwise the page might still show a single app.
          useConnectorsStore.getState().selectConnector(null);
          window.dispatchEvent(new CustomEvent('quorvanel:open-connectors'));
        }}
      />
    </PopoverMenu>
  );
}
