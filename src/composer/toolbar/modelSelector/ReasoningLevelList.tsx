import { useChatStore } from '../../../chat/chatStore';
import { resolveReasoningEffort } from '../../../chat/models/reasoningEffort';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';

/** The reasoning efforts of the current model. */
export function ReasoningLevelList({ onChosen }: { onChosen: () => void }) {
  const { t } = useLocale();
  const model = useChatStore((state) => state.currentModel);
  const current = useChatStore((state) => resolveReasoningEffort(model, state.reasoningEffortByModel));
  const setReasoningEffort = useChatStore((state) => state.setReasoningEffort);
  const levels = model.reasoningLevels ?? [];
  const defaultLevel = model.defaultReasoningEffort ?? levels.at(-1);

  return (
    <>
      <div className="qv-menu-heading">
        <AppIcon name="sliders" size={12} />
        {t('model_selector.reasoning_effort')}
      </div>
      <p className="qv-model-menu-hint">{t('chat.thinking.effort_header')}</p>
      <div className="qv-model-menu-scroll scrollbar-in-menu">
        {levels.map((level) => (
          <button
            key={level}
            type="button"
            className="qv-menu-item"
            aria-current={level === current || undefined}
            onClick={() => {
              setReasoningEffort(model.id, level);
              onChosen();
            }}
          >
            {t(`chat.thinking.level.${level}`)}
            {level === defaultLevel && <span className="qv-badge">{t('chat.thinking.default_badge')}</span>}
            <span className="qv-model-menu-space" />
            {level === current && <AppIcon name="check" size={15} className="qv-menu-item-check" />}
          </button>
        ))}
      </div>
    </>
  );
}
