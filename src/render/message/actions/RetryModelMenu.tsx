import { useChatStore } from '../../../chat/chatStore';
import { useUsableModels } from '../../../chat/models/modelAccess';
import { useModelsStore } from '../../../chat/models/modelsStore';
import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import type { Message } from '../../../foundation/records/message';
import { useLocale } from '../../../i18n/localeStore';
import { PopoverMenu } from '../../../kit/PopoverMenu';
import { PopoverMenuItem } from '../../../kit/PopoverMenuItem';
import './RetryModelMenu.css';

interface RetryModelMenuProps {
  message: Message;
  anchorEl: Element;
  onClose: () => void;
}

/** The models that could answer in the place of this reply: for a picture, those that make pictures. */
export function RetryModelMenu({ message, anchorEl, onClose }: RetryModelMenuProps) {
  const { t } = useLocale();
  const model = useModelsStore((state) => (message.modelId ? state.getModelById(message.modelId) : undefined));
  const models = useUsableModels(model?.modelKind === 'image' ? 'image' : 'text');
  return (
    <PopoverMenu
      anchorEl={anchorEl}
      onClose={onClose}
      className="qv-retry-model-menu"
      ariaLabel={t('chat.action.retry_with_model')}
    >
      {models.map((choice) => (
        <PopoverMenuItem
          key={choice.id}
          label={
            <span className="qv-retry-model">
              <ProviderIcon provider={choice.provider} size={16} />
              <span className="qv-truncate">{choice.displayName}</span>
            </span>
          }
          checked={choice.id === message.modelId}
          onClick={() => {
            onClose();
            void useChatStore.getState().regenerateMessage(message.id, choice);
          }}
        />
      ))}
    </PopoverMenu>
  );
}
