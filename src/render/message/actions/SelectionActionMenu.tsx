import { useEffect } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { PopoverMenu } from '../../../kit/menus/PopoverMenu';
import { PopoverMenuDivider } from '../../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../../kit/menus/PopoverMenuItem';
import './SelectionActionMenu.css';

interface SelectionActionMenuProps {
  /** In window pixels. */
  anchorPoint: { x: number; y: number };
  onCopy: () => void;
  onShare: () => void;
  onAskAI: () => void;
  onClose: () => void;
}

export function SelectionActionMenu({ anchorPoint, onCopy, onShare, onAskAI, onClose }: SelectionActionMenuProps) {
  const { t } = useLocale();
  useCloseOnScroll(onClose);
  return (
    <PopoverMenu anchorPoint={anchorPoint} onClose={onClose} className="qv-selection-menu">
      <PopoverMenuItem icon="copy" label={t('chat.context_menu.copy')} onClick={onCopy} />
      <PopoverMenuItem icon="image" label={t('chat.context_menu.share_image')} onClick={onShare} />
      <PopoverMenuDivider />
      <PopoverMenuItem icon="sparkle" label={t('chat.context_menu.ask_ai')} onClick={onAskAI} />
    </PopoverMenu>
  );
}

/**
 * Closes a popup beside the selected text when the text scrolls away from it. Other scrolls are ignored, such as that of
 * code that is being written.
 */
export function useCloseOnScroll(onClose: () => void): void {
  useEffect(() => {
    const onScroll = ({ target }: Event) => {
      const text = window.getSelection()?.anchorNode;
      if (!text || (target as Node).contains(text)) onClose();
    };
    window.addEventListener('scroll', onScroll, true);
    return () => window.removeEventListener('scroll', onScroll, true);
  }, [onClose]);
}
