import { useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { FormDialog } from '../../kit/dialogs/FormDialog';

interface PasteTextDialogProps {
  /** Resolves to whether the text was stored. If not, the dialog stays open. */
  onAdd: (text: string) => Promise<boolean>;
  onClose: () => void;
}

export function PasteTextDialog({ onAdd, onClose }: PasteTextDialogProps) {
  const { t } = useLocale();
  const [text, setText] = useState('');
  return (
    <FormDialog
      title={t('notebook.sources.paste_title')}
      message={t('notebook.sources.paste_desc')}
      submitLabel={t('notebook.sources.paste_add')}
      canSubmit={text.trim() !== ''}
      onSubmit={() => onAdd(text)}
      width={480}
      onClose={onClose}
    >
      <textarea
        className="qv-field"
        rows={9}
        data-initial-focus
        value={text}
        aria-label={t('notebook.sources.paste_title')}
        placeholder={t('notebook.sources.paste_placeholder')}
        onChange={(event) => setText(event.target.value)}
      />
    </FormDialog>
  );
}
