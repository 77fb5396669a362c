import { useChatStore } from '../../chat/chatStore';
import { runsOnOwnServer } from '../../chat/models/isOwnServer';
import { getUsableTextModels, isModelUsable } from '../../chat/models/modelAccess';
import { isProviderOwnId } from '../../chat/models/modelIds';
import { resolveDefaultModel } from '../../chat/models/modelSelection';
import { useLocale } from '../../i18n/localeStore';
import { useComposer } from '../composerContext';
import { ComposerNotice } from './ComposerNotice';

/** Shown instead of sending a private chat to a model that the user hasn't chosen for it. */
export function ModelChoiceNotice() {
  const { t } = useLocale();
  const { surface } = useComposer();
  if (!surface.needsModelChoice) return null;
  const own = getUsableTextModels().find((it) => runsOnOwnServer(it) && isProviderOwnId(it.id));
  const model = own ?? (isModelUsable(surface.model) ? surface.model : resolveDefaultModel());
  return (
    <ComposerNotice
      icon="warning"
      text={t('chat.input.choose_model')}
      action={{
        label: t('chat.input.vision.switch_action', { model: model.displayName }),
        onClick: () => useChatStore.getState().setModel(model),
      }}
    />
  );
}
