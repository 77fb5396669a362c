/*
 * Renders a warning and, outside a committee, a button that passes one suggested model to the
 * composer's chooseModel. The suggestion is worked out anew on each render.
 */
import { runsOnOwnServer } from '../../chat/models/isOwnServer';
import { getUsableTextModels, isModelUsable } from '../../chat/models/modelAccess';
import { isProviderOwnId } from '../../chat/models/modelIds';
import { resolveDefaultModel } from '../../chat/models/modelSelection';
import { useLocale } from '../../i18n/localeStore';
import { useComposer } from '../composerContext';
import { ComposerNotice } from './ComposerNotice';

/** Shown while a company would get what was meant for the user's own server. A single model has to be chosen first. */
export function PrivacyNotice() {
  const { t } = useLocale();
  const { surface, chooseModel } = useComposer();
  // No button here: a press could only choose one model, and this text is about a whole committee.
  if (surface.isCommittee) return <ComposerNotice icon="warning" text={t('committee.private_chat')} />;
  const own = getUsableTextModels().find((it) => runsOnOwnServer(it) && isProviderOwnId(it.id));
  // The fallbacks needn't run on the user's own server. The button names the model, so the user
  // sees what a press would choose.
  const model = own ?? (isModelUsable(surface.model) ? surface.model : resolveDefaultModel());
  return (
    <ComposerNotice
      icon="warning"
      text={t('chat.input.choose_model')}
      action={{
        label: t('chat.input.vision.switch_action', { model: model.displayName }),
        onClick: () => chooseModel(model),
      }}
    />
  );
}
