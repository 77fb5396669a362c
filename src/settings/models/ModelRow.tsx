/*
 * Draws one list item for a model, with whatever badges or buttons the caller passes at its end.
 * It keeps no state and doesn't work out whether the model is usable, so the caller has to pass
 * that in.
 */
import type { ReactNode } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import './ModelRow.css';

interface ModelRowProps {
  provider: string;
  modelId: string;
  /**
   * If this is empty, modelId takes its place and the row shows the id twice, as its name and
   * below it.
   */
  displayName: string;
  /**
   * Undefined and an empty string both leave the paragraph out.
   */
  description?: string;
  /** Whether a chat can use the model now. */
  isReady?: boolean;
  /** Badges and buttons, at the end of the row. */
  children?: ReactNode;
}

export function ModelRow({ provider, modelId, displayName, description, isReady, children }: ModelRowProps) {
  const { t } = useLocale();
  return (
    <li className="settings-model">
      <ProviderIcon provider={provider} size={18} />
      <div className="settings-model-text">
        <p className="settings-row-label">
          {displayName || modelId}
          {isReady && (
            <span className="settings-model-ready">
              <AppIcon name="check" size={13} />
              <span className="qv-visually-hidden">{t('settings.models.status_verified')}</span>
            </span>
          )}
        </p>
        {description && <p className="settings-description">{description}</p>}
        <p className="settings-model-id selectable">{modelId}</p>
      </div>
      {children}
    </li>
  );
}
