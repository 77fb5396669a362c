import { useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { FormDialog } from '../../kit/dialogs/FormDialog';
import { useNotebookStore } from '../../library/notebookStore';

export function NewNotebookDialog({ onClose }: { onClose: () => void }) {
  const { t } = useLocale();
  const [fields, setFields] = useState({ title: '', description: '', systemPrompt: '' });
  const { createNotebook, openNotebook } = useNotebookStore.getState();
  const change = (changes: Partial<typeof fields>) => setFields({ ...fields, ...changes });

  return (
    <FormDialog
      title={t('notebook.list.new')}
      message={t('notebook.create.subtitle')}
      submitLabel={t('notebook.picker.create')}
      canSubmit={fields.title.trim() !== ''}
      onSubmit={() => createNotebook(fields)}
      onDone={({ id }) => openNotebook(id)}
      width={440}
      onClose={onClose}
    >
      <input
        className="qv-field"
        data-initial-focus
        value={fields.title}
        aria-label={t('notebook.detail.title_aria')}
        placeholder={t('notebook.create.title_placeholder')}
        onChange={(event) => change({ title: event.target.value })}
      />
      <label>
        <span className="qv-field-label">{t('notebook.create.summary_label')}</span>
        <input
          className="qv-field"
          value={fields.description}
          placeholder={t('notebook.create.summary_placeholder')}
          onChange={(event) => change({ description: event.target.value })}
        />
      </label>
      <label>
        <span className="qv-field-label">{t('notebook.create.prompt_label')}</span>
        <textarea
          className="qv-field"
          rows={2}
          value={fields.systemPrompt}
          placeholder={t('notebook.create.prompt_placeholder')}
          onChange={(event) => change({ systemPrompt: event.target.value })}
        />
      </label>
    </FormDialog>
  );
}
