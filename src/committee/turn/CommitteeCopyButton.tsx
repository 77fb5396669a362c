/*
 * Renders a button that copies the given text, and shows a check mark and another label for as
 * long as `useCopiedNotice` reports the copy. `noticeMs` is handed to that hook as it is.
 */
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useCopiedNotice } from '../../render/blocks/useCopiedNotice';

interface CommitteeCopyButtonProps {
  text: string;
  noticeMs?: number;
}

export function CommitteeCopyButton({ text, noticeMs }: CommitteeCopyButtonProps) {
  const { t } = useLocale();
  const [isCopied, copy] = useCopiedNotice(noticeMs);
  return (
    <button type="button" className="qv-committee-copy" onClick={() => copy(text)}>
      <AppIcon name={isCopied ? 'check' : 'copy'} size={13} />
      {isCopied ? t('chat.action.copied') : t('committee.copy_response')}
    </button>
  );
}
