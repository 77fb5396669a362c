import { type FormEvent, useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { AppIcon } from '../../kit/icons/AppIcon';
import { LoadFailure } from '../../kit/lists/LoadFailure';
import { useNotebookStore } from '../../library/notebookStore';
import './Notebooks.css';

/** Opens when the user wants to save a conversation to a notebook. */
export function SaveToNotebookDialog() {
  const conversationId = useNotebookStore((state) => state.savePickerConversationId);
  return conversationId !== null && <Picker key={conversationId} />;
}

function Picker() {
  const { t } = useLocale();
  const titleId = useId();
  const notebooks = useNotebookStore((state) => state.notebooks);
  const status = useNotebookStore((state) => state.listStatus);
  const [name, setName] = useState('');
  const [isCreating, setIsCreating] = useState(false);
  const { closeSavePicker, createNotebook, hydrate, saveConversationTo } = useNotebookStore.getState();

  async function create(event: FormEvent) {
    event.preventDefault();
    const form = event.currentTarget;
    setIsCreating(true);
    const notebook = await createNotebook({ title: name });
    setIsCreating(false);
    // The user may have closed this dialog in the meantime, and opened it for another conversation.
    if (notebook && form.isConnected) await saveConversationTo(notebook.id);
  }

  return (
    <Dialog labelledBy={titleId} width={360} onClose={closeSavePicker}>
      <h2 id={titleId} className="qv-dialog-title">
        {t('notebook.picker.title')}
      </h2>
      <div className="qv-picker-list">
        {status === 'error' && <LoadFailure onRetry={hydrate} />}
        {status === 'ready' && notebooks.length === 0 && (
          <p className="qv-dialog-message">{t('notebook.picker.empty')}</p>
        )}
        {notebooks.map(({ id, title, source_count: count = 0 }) => (
          <button key={id} type="button" className="qv-menu-item" onClick={() => saveConversationTo(id)}>
            <AppIcon name="notebook" size={15} />
            <span className="qv-menu-item-label">{title || t('notebook.untitled')}</span>
            <span className="qv-menu-item-hint">{t('notebook.detail.sources_chip', { count })}</span>
          </button>
        ))}
      </div>
      <form className="qv-picker-new" onSubmit={create}>
        <input
          className="qv-field"
          value={name}
          placeholder={t('notebook.picker.new_placeholder')}
          aria-label={t('notebook.picker.new_placeholder')}
          onChange={(event) => setName(event.target.value)}
        />
        <Button type="submit" busy={isCreating} disabled={!name.trim()}>
          {t('notebook.picker.create')}
        </Button>
      </form>
    </Dialog>
  );
}
