import { type FormEvent, useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { useNotebookStore } from '../../library/notebookStore';

export function NewNotebookDialog({ onClose }: { onClose: () => void }) {
  const { t } = useLocale();
  const titleId = useId();
  const [fields, setFields] = useState({ title: '', description: '', systemPrompt: '' });
  const [isSaving, setIsSaving] = useState(false);
  const change = (changes: Partial<typeof fields>) => setFields({ ...fields, ...changes });

  async function create(event: FormEvent) {
    event.preventDefault();
    setIsSaving(true);
    const notebook = await useNotebookStore.getState().createNotebook(fields);
    setIsSaving(false);
    if (!notebook) return;
    onClose();
    useNotebookStore.getState().openNotebook(notebook.id);
  }

  return (
    <Dialog labelledBy={titleId} width={440} holdsInput onClose={onClose}>
      <form onSubmit={create}>
        <h2 id={titleId} className="qv-dialog-title">
          {t('notebook.list.new')}
        </h2>
        <p className="qv-dialog-message">{t('notebook.create.subtitle')}</p>
        <div className="qv-form">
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
        </div>
        <div className="qv-dialog-actions">
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button type="submit" variant="primary" busy={isSaving} disabled={!fields.title.trim()}>
            {t('notebook.picker.create')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
