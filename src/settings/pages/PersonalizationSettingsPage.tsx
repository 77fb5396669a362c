/*
 * Lets the user tell the assistant about themselves, write a custom system prompt and switch
 * memory on or off. Three independent sections share no state of their own: each reads its values
 * from the app settings store and writes changes straight back. The text areas are controlled by
 * the store, so a key press goes through a setter, changes the store and comes back as the new
 * value. There is no save button and no draft, which means that half-typed text is already the
 * setting.
 */
import {
  ABOUT_NOTE_MAX_LENGTH,
  ABOUT_WORK_ROLES,
  type AppSettings,
  SYSTEM_PROMPT_MAX_LENGTH,
} from '../../foundation/appSettings/appSettings';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { customInstructionsHelpUrl, usageGuidelinesUrl } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Select } from '../../kit/menus/Select';
import { CharacterCounter } from '../blocks/CharacterCounter';
import { LinkedText } from '../blocks/LinkedText';
import { SettingsRow, SettingsToggleRow } from '../blocks/SettingsRow';
import { SettingsSection } from '../blocks/SettingsSection';
import './PersonalizationSettingsPage.css';

/** From this length on, the counter of the note is always visible. */
const NOTE_NEARLY_FULL = ABOUT_NOTE_MAX_LENGTH * 0.9;

export function PersonalizationSettingsPage() {
  return (
    <>
      <AboutYouSection />
      <CustomInstructionsSection />
      <MemorySection />
    </>
  );
}

function AboutYouSection() {
  const { t } = useLocale();
  const aboutWorkRole = useAppSettingsStore((state) => state.aboutWorkRole);
  const aboutNote = useAppSettingsStore((state) => state.aboutNote);
  // The setters are read without a subscription. The two selectors above are what renders this
  // section again, so a change to an unrelated setting does not.
  const { setAboutWorkRole, setAboutNote } = useAppSettingsStore.getState();
  // The empty string is the stored value for "no role", so it needs an option of its own. Without
  // it, a user who has chosen nothing would have a value that is not in the list, and a role could
  // not be taken back.
  const roles: { value: AppSettings['aboutWorkRole']; label: string; isApart?: boolean }[] = [
    { value: '', label: t('settings.personalization.role_unset'), isApart: true },
    ...ABOUT_WORK_ROLES.map((role) => ({ value: role, label: t(`settings.personalization.role.${role}`) })),
  ];
  // The attribute for a nearly full note is undefined rather than false below the threshold,
  // because React writes false into a data attribute as the text "false", and a style that only
  // asks for the attribute would then match. If the limit were 1000, the attribute would appear at
  // 900 characters.
  return (
    <SettingsSection
      title={t('settings.personalization.about_you')}
      description={t('settings.personalization.about_you_desc')}
      anchor="about-you"
    >
      <SettingsRow label={t('settings.personalization.work_role')}>
        <Select
          ariaLabel={t('settings.personalization.work_role')}
          menuWidth={210}
          options={roles}
          value={aboutWorkRole}
          onChange={setAboutWorkRole}
        />
      </SettingsRow>
      <SettingsRow
        stacked
        label={t('settings.personalization.about_note')}
        description={t('settings.personalization.about_note_desc')}
      >
        <div className="settings-note" data-nearly-full={aboutNote.length >= NOTE_NEARLY_FULL || undefined}>
          <textarea
            aria-label={t('settings.personalization.about_note')}
            className="qv-field"
            spellCheck={false}
            maxLength={ABOUT_NOTE_MAX_LENGTH}
            placeholder={t('settings.personalization.about_note_placeholder')}
            value={aboutNote}
            onChange={(event) => setAboutNote(event.currentTarget.value)}
          />
          <CharacterCounter count={aboutNote.length} max={ABOUT_NOTE_MAX_LENGTH} />
        </div>
      </SettingsRow>
    </SettingsSection>
  );
}

/**
 * The prompt is stored exactly as typed, without trimming. A prompt of spaces therefore counts as
 * not empty and still shows the button that clears it.
 */
function CustomInstructionsSection() {
  const { t, locale } = useLocale();
  const systemPrompt = useAppSettingsStore((state) => state.systemPrompt);
  const { setSystemPrompt } = useAppSettingsStore.getState();
  // Both addresses depend on the locale and are put into the translated sentence as plain text.
  // LinkedText then renders that sentence, so a translation has to keep both placeholders for its
  // links to appear.
  const description = t('settings.general.system_prompt_desc', {
    guidelines: usageGuidelinesUrl(locale),
    learn_more: customInstructionsHelpUrl(locale),
  });
  return (
    <SettingsSection
      title={t('settings.general.system_prompt')}
      description={<LinkedText text={description} />}
      anchor="instructions"
      surface="plain"
    >
      <textarea
        aria-label={t('settings.general.system_prompt')}
        className="qv-field settings-system-prompt"
        spellCheck={false}
        maxLength={SYSTEM_PROMPT_MAX_LENGTH}
        placeholder={t('settings.general.system_prompt_placeholder')}
        value={systemPrompt}
        onChange={(event) => setSystemPrompt(event.currentTarget.value)}
      />
      <div className="settings-system-prompt-foot">
        <p className="settings-description">{t('settings.general.system_prompt_scope_note')}</p>
        {systemPrompt !== '' && (
          <Button variant="quiet" size="small" onClick={() => setSystemPrompt('')}>
            {t('settings.general.system_prompt_clear')}
          </Button>
        )}
        <CharacterCounter count={systemPrompt.length} max={SYSTEM_PROMPT_MAX_LENGTH} />
      </div>
    </SettingsSection>
  );
}

function MemorySection() {
  const { t } = useLocale();
  const memoryEnabled = useAppSettingsStore((state) => state.memoryEnabled);
  // The setter goes to the switch as it is, so the switch has to call it with the new value and
  // not with an event.
  const { setMemoryEnabled } = useAppSettingsStore.getState();
  return (
    <SettingsSection
      title={t('settings.personalization.memory')}
      help={t('settings.personalization.memory_help')}
      anchor="memory"
    >
      <SettingsToggleRow
        label={t('settings.personalization.memory_enable')}
        description={t('settings.personalization.memory_enable_desc')}
        checked={memoryEnabled}
        onChange={setMemoryEnabled}
      />
    </SettingsSection>
  );
}
