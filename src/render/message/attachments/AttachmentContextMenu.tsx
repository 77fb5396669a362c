import { type MouseEvent, useCallback, useEffect, useState } from 'react';
import { attachmentKind } from '../../../../common/attachmentKind';
import type { Attachment } from '../../../foundation/records/attachment';
import { PopoverMenu } from '../../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../../kit/menus/PopoverMenuItem';
import { copyImage } from './copyImage';
import { readAttachmentBytes } from './readAttachmentBytes';

const COPIED_SHOWN_MS = 600;

const REVEAL_LABELS = {
  win32: 'Show in Explorer',
  darwin: 'Reveal in Finder',
  linux: 'Show in File Manager',
};

/** The position of the open menu, and the attachment that it belongs to. */
interface AttachmentMenu {
  x: number;
  y: number;
  attachment: Attachment;
}

export function useAttachmentContextMenu() {
  const [menu, setMenu] = useState<AttachmentMenu | null>(null);
  const closeMenu = useCallback(() => setMenu(null), []);
  const handleContextMenu = useCallback((event: MouseEvent, attachment: Attachment) => {
    event.preventDefault();
    event.stopPropagation();
    setMenu({ x: event.clientX, y: event.clientY, attachment });
  }, []);
  return { menu, handleContextMenu, closeMenu };
}

/** A menu that copies an attachment to the clipboard or shows it in the file manager. */
export function AttachmentContextMenu({ menu, onClose }: { menu: AttachmentMenu; onClose: () => void }) {
  const { attachment } = menu;
  const [isCopied, setIsCopied] = useState(false);
  const bridge = window.desktopBridge;

  // The timer is cleared with this menu, because the next menu may be open by then.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(onClose, COPIED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isCopied, onClose]);

  async function copy() {
    try {
      await copyAttachment(attachment);
    } catch (error) {
      console.warn('[AttachmentContextMenu] Copy failed:', error);
      // Copying the file name is better than nothing, but the menu must not say "Copied".
      await navigator.clipboard.writeText(attachment.fileName).catch(() => {});
      onClose();
      return;
    }
    setIsCopied(true);
  }

  async function reveal() {
    onClose();
    try {
      await bridge?.showItemInFolder(await placeFile(attachment));
    } catch (error) {
      console.warn('[AttachmentContextMenu] Reveal in Finder failed:', error);
    }
  }

  return (
    <PopoverMenu anchorPoint={menu} onClose={onClose} minWidth={180}>
      <PopoverMenuItem icon={isCopied ? 'check' : 'copy'} label={isCopied ? 'Copied' : 'Copy'} onClick={copy} />
      {bridge && <PopoverMenuItem icon="folder" label={REVEAL_LABELS[bridge.getPlatform()]} onClick={reveal} />}
    </PopoverMenu>
  );
}

async function copyAttachment(attachment: Attachment): Promise<void> {
  if (attachmentKind(attachment.mimeType) === 'image') await copyImage(await readAttachmentBytes(attachment.url));
  else await placeFile(attachment);
}

/** Lets the host write the attachment to a file and put that on the clipboard. Resolves to the path of the file. */
async function placeFile({ url, fileName, mimeType }: Attachment): Promise<string> {
  const bytes = await readAttachmentBytes(url);
  const answer = await window.desktopBridge?.copyFileToClipboard(bytes, fileName, mimeType);
  if (!answer?.success || !answer.tempPath) {
    throw new Error((answer && !answer.success && answer.error) || 'Unable to copy file');
  }
  return answer.tempPath;
}
