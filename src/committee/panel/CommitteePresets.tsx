/*
 * Lists the saved panels as chips and lets the user save the current one under a name. Presets
 * store model ids, which are resolved against the models usable now; the result decides which
 * chips appear, which is marked as chosen and whether saving is offered. Saving swaps the button
 * for a name field until the name is stored or given up. Applying, deleting and saving go through
 * the committee store.
 */
import { type KeyboardEvent, useState } from 'react';
import { useUsableModels } from '../../chat/models/modelAccess';
import { pickModels } from '../../chat/models/modelLists';
import { COMMITTEE_MIN_MODELS, MAX_CUSTOM_COMMITTEE_PRESETS } from '../../foundation/messageParts/committee';
import type { CommitteePreset } from '../../foundation/records/committeePreset';
import type { ModelDescriptor } from '../../foundation/records/model';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { ButtonPlace } from '../../kit/ButtonPlace';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { APP_ICON_GLYPHS } from '../../kit/icons/appIconGlyphs';
import { useCommitteeStore } from '../committeeStore';

const MAX_NAME_LENGTH = 30;

/**
 * Keyed by preset id. A preset with an entry shows translated texts; without one, it shows its
 * stored name, with its members as the tooltip.
 */
const COMMITTEE_PRESET_KEYS: Readonly<Record<string, { name: LabelKey; description: LabelKey }>> = {
  'preset-balanced': { name: 'committee.preset.balanced', description: 'committee.preset.balanced_desc' },
  'preset-reasoning': { name: 'committee.preset.reasoning', description: 'committee.preset.reasoning_desc' },
  'preset-fast': { name: 'committee.preset.fast', description: 'committee.preset.fast_desc' },
};
/**
 * Maps icon names stored in presets to the app's own, such as `balance` to `sliders`.
 */
const COMMITTEE_PRESET_ICONS: Readonly<Record<string, AppIconName>> = {
  balance: 'sliders',
  brain: 'brain',
  zap: 'bolt',
};

/** The saved panels, and a button to save the current one. */
export function CommitteePresets({ panel }: { panel: readonly ModelDescriptor[] }) {
  const { t } = useLocale();
  const presets = useCommitteeStore((state) => state.presets);
  const usable = useUsableModels();
  const [isNaming, setIsNaming] = useState(false);

  // Compares the two as sets, so order doesn't matter. `includes` compares object identity, so the
  // panel has to hold the same model objects as `usable`. Only usable models count: a preset of
  // four ids that resolves to three matches a panel of those three. The check for an empty list
  // matters because `every` is true for it, and a preset without usable models would otherwise
  // match an empty panel.
  const matchesPanel = ({ modelIds }: CommitteePreset) => {
    const models = pickModels(usable, modelIds);
    return models.length > 0 && models.length === panel.length && models.every((model) => panel.includes(model));
  };
  const visible = presets.filter(({ modelIds }) => pickModels(usable, modelIds).length >= COMMITTEE_MIN_MODELS);
  // Saving needs a large enough panel that no preset already matches, and room under the limit.
  // The limit counts custom presets that are hidden too, but not the built-in ones.
  const canSave =
    panel.length >= COMMITTEE_MIN_MODELS &&
    !presets.some(matchesPanel) &&
    presets.filter(({ isBuiltIn }) => !isBuiltIn).length < MAX_CUSTOM_COMMITTEE_PRESETS;
  // `isNaming` keeps the row while a name is being typed, even if the panel changes and can no
  // longer be saved.
  if (visible.length === 0 && !canSave && !isNaming) return null;

  return (
    <div className="qv-committee-presets">
      {visible.map((preset) => (
        <PresetChip key={preset.id} preset={preset} isChosen={matchesPanel(preset)} usable={usable} />
      ))}
      {isNaming && <PresetNameField onDone={() => setIsNaming(false)} />}
      <ButtonPlace>
        {canSave && !isNaming && (
          <button type="button" className="qv-committee-preset is-new" onClick={() => setIsNaming(true)}>
            <AppIcon name="plus" size={12} />
            {t('committee.preset.save')}
          </button>
        )}
      </ButtonPlace>
    </div>
  );
}

interface PresetChipProps {
  preset: CommitteePreset;
  isChosen: boolean;
  usable: readonly ModelDescriptor[];
}

function PresetChip({ preset, isChosen, usable }: PresetChipProps) {
  const { t } = useLocale();
  const { applyPreset, deleteCustomPreset } = useCommitteeStore.getState();
  const keys = COMMITTEE_PRESET_KEYS[preset.id];
  const name = keys ? t(keys.name) : preset.name;
  // Names only the members that are usable now, so the tooltip can list fewer models than the
  // preset stores.
  const members = pickModels(usable, preset.modelIds).map(({ displayName }) => displayName);
  return (
    <span className="qv-committee-preset-place">
      <button
        type="button"
        className="qv-committee-preset"
        aria-pressed={isChosen}
        title={keys ? t(keys.description) : members.join(' · ')}
        onClick={() => applyPreset(preset.id)}
      >
        <AppIcon name={presetIcon(preset.icon)} size={13} />
        <span className="qv-truncate">{name}</span>
      </button>
      {!preset.isBuiltIn && (
        <button
          type="button"
          className="qv-committee-preset-delete"
          aria-label={t('committee.preset.delete', { name })}
          onClick={() => deleteCustomPreset(preset.id)}
        >
          <AppIcon name="close" size={12} />
        </button>
      )}
    </span>
  );
}

/**
 * Tries the mapped names first, then accepts a name that is itself one of the app's glyphs, and
 * falls back to `grid` for others.
 */
function presetIcon(icon: string): AppIconName {
  return COMMITTEE_PRESET_ICONS[icon] ?? (icon in APP_ICON_GLYPHS ? (icon as AppIconName) : 'grid');
}

/**
 * Holds the name until Enter saves it. Escape or leaving the field discards it.
 */
function PresetNameField({ onDone }: { onDone: () => void }) {
  const { t } = useLocale();
  const [name, setName] = useState('');

  function onKeyDown(event: KeyboardEvent) {
    // While an input method is composing, Enter confirms the characters and Escape cancels them,
    // so neither may save or close the field.
    if (event.nativeEvent.isComposing) return;
    // The field closes only if the store accepts the name; otherwise it stays open with the text,
    // ready to be changed.
    if (event.key === 'Enter' && useCommitteeStore.getState().saveCustomPreset(name)) onDone();
    if (event.key !== 'Escape') return;
    // Escape must not close the whole selector.
    event.preventDefault();
    onDone();
  }

  return (
    <label className="qv-committee-preset-name">
      <AppIcon name="star" size={13} />
      <input
        // biome-ignore lint/a11y/noAutofocus: it replaces the button that the user pressed to name the panel
        autoFocus
        value={name}
        maxLength={MAX_NAME_LENGTH}
        placeholder={t('committee.preset.name_placeholder')}
        aria-label={t('committee.preset.name_placeholder')}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={onKeyDown}
        onBlur={onDone}
      />
    </label>
  );
}
