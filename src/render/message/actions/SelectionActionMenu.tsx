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

/** Closes a popup on any scroll. For popups at a position in the text, which would move away from them. */
export function useCloseOnScroll(onClose: () => void): void {
  useEffect(() => {
    window.addEventListener('scroll', onClose, true);
    return () => window.removeEventListener('scroll', onClose, true);
  }, [onClose]);
}
