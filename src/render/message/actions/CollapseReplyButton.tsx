import type { MouseEvent } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import './CollapseReplyButton.css';

interface CollapseReplyButtonProps {
  /** While hidden, the button keeps its space, and the keyboard can still reach it. */
  isShown: boolean;
  /** "up" at the end of the reply, "converge" at its beginning. */
  glyph?: 'converge' | 'up';
  onClick: (event: MouseEvent) => void;
}

export function CollapseReplyButton({ isShown, glyph = 'converge', onClick }: CollapseReplyButtonProps) {
  const { t } = useLocale();
  return (
    <button
      type="button"
      className={isShown ? 'qv-collapse-reply' : 'qv-collapse-reply is-hidden'}
      aria-expanded
      onClick={onClick}
    >
      <AppIcon name={glyph === 'up' ? 'chevronsUp' : 'chevronsConverge'} size={11} className="qv-message-fold-icon" />
      {t('chat.collapse.action')}
    </button>
  );
}
