/*
 * Warns that a model has to be chosen for this chat and offers one to switch to: the surface's
 * current model while it is still usable, otherwise the default. Renders nothing unless
 * surface.needsModelChoice is set.
 */
import { useChatStore } from '../../chat/chatStore';
import { isModelUsable } from '../../chat/models/modelAccess';
import { resolveDefaultModel } from '../../chat/models/modelSelection';
import { useLocale } from '../../i18n/localeStore';
import { useComposer } from '../composerContext';
import { ComposerNotice } from './ComposerNotice';

/** Shown instead of sending a private chat to a model that the user hasn't chosen for it. */
export function ModelGoneNotice() {
  const { t } = useLocale();
  const { surface } = useComposer();
  if (!surface.needsModelChoice) return null;
  const model = isModelUsable(surface.model) ? surface.model : resolveDefaultModel();
  return (
    <ComposerNotice
      icon="warning"
      text={t('chat.input.model_gone')}
      action={{
        label: t('chat.input.vision.switch_action', { model: model.displayName }),
        // The model may be the one already on the surface. The press still passes it to setModel,
        // because the user's choice is missing, not necessarily a model.
        onClick: () => useChatStore.getState().setModel(model),
      }}
    />
  );
}
