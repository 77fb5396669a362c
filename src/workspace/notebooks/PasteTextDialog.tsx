import { useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';

interface PasteTextDialogProps {
  /** The caller unmounts the dialog once the text is safe. */
  onAdd: (text: string) => Promise<void>;
  onClose: () => void;
}

export function PasteTextDialog({ onAdd, onClose }: PasteTextDialogProps) {
  const { t } = useLocale();
  const titleId = useId();
  const [text, setText] = useState('');
  const [isAdding, setIsAdding] = useState(false);

  async function add() {
    setIsAdding(true);
    await onAdd(text);
    setIsAdding(false);
  }

  return (
    <Dialog labelledBy={titleId} width={480} holdsInput onClose={onClose}>
      <h2 id={titleId} className="qv-dialog-title">
        {t('notebook.sources.paste_title')}
      </h2>
      <p className="qv-dialog-message">{t('notebook.sources.paste_desc')}</p>
      <div className="qv-form">
        <textarea
          className="qv-field"
          rows={9}
          data-initial-focus
          value={text}
          aria-label={t('notebook.sources.paste_title')}
          placeholder={t('notebook.sources.paste_placeholder')}
          onChange={(event) => setText(event.target.value)}
        />
      </div>
      <div className="qv-dialog-actions">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button variant="primary" busy={isAdding} disabled={!text.trim()} onClick={add}>
          {t('notebook.sources.paste_add')}
        </Button>
      </div>
    </Dialog>
  );
}
