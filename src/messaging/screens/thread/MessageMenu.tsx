import { useState } from 'react';
import { showToast } from '../../../foundation/toastStore';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { PopoverMenu } from '../../../kit/menus/PopoverMenu';
import { PopoverMenuDivider } from '../../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../../kit/menus/PopoverMenuItem';
import { useImStore } from '../../imStore';
import type { ImMessage } from '../../wire/messages';
import { replyTo } from '../messagesScreen';
import { EmojiPicker } from './EmojiPicker';
import { wholeText } from './MessageContent';
import { toggleReaction } from './toggleReaction';
import './MessageMenu.css';

const QUICK_REACTIONS = ['👍', '❤️', '😂', '🎉', '😮'];

interface MessageMenuProps {
  message: ImMessage;
  anchorEl?: Element;
  anchorPoint?: { x: number; y: number };
  onClose: () => void;
}

/** All actions for a message. */
export function MessageMenu({ message, anchorEl, anchorPoint, onClose }: MessageMenuProps) {
  const { t } = useLocale();
  const { conversation_id: conversationId, id } = message;
  const conversation = useImStore((state) => state.conversations[conversationId]);
  const isPinned = useImStore(({ groupMessagePinWindows }) =>
    groupMessagePinWindows[conversationId]?.items.some((pin) => pin.message.id === id),
  );
  const [isPicking, setIsPicking] = useState(false);
  if (!conversation) return null;
  const can = (capability: (typeof conversation.capabilities)[number]) =>
    conversation.capabilities.includes(capability);

  const react = (emoji: string) => {
    onClose();
    void toggleReaction(message, emoji);
  };
  const run = (action: () => void | Promise<void>) => () => {
    onClose();
    void action();
  };
  const place = { anchorEl, anchorPoint, align: anchorPoint ? 'start' : 'end', solid: true, onClose } as const;

  if (isPicking) {
    return (
      <PopoverMenu
        {...place}
        role="dialog"
        ariaLabel={t('messages.interaction.reaction_picker')}
        className="qv-im-picker"
      >
        <EmojiPicker onPick={react} />
      </PopoverMenu>
    );
  }
  return (
    <PopoverMenu {...place} minWidth={252} ariaLabel={t('messages.message.actions')}>
      {can('message.react') && (
        <>
          {/* biome-ignore lint/a11y/useSemanticElements: a menu can't hold a fieldset */}
          <div role="group" className="qv-im-menu-reactions" aria-label={t('messages.interaction.quick_reactions')}>
            {QUICK_REACTIONS.map((emoji) => (
              <button
                key={emoji}
                type="button"
                role="menuitem"
                aria-label={t('messages.interaction.react_with', { emoji })}
                onClick={() => react(emoji)}
              >
                {emoji}
              </button>
            ))}
            <button
              type="button"
              role="menuitem"
              aria-label={t('messages.interaction.more_reactions')}
              onClick={() => setIsPicking(true)}
            >
              <AppIcon name="react" size={17} />
            </button>
          </div>
          <PopoverMenuDivider />
        </>
      )}
      {can('message.reply') && (
        <PopoverMenuItem icon="reply" label={t('messages.reply.action')} onClick={run(() => replyTo(message))} />
      )}
      <PopoverMenuItem icon="copy" label={t('messages.interaction.copy_text')} onClick={run(copyText)} />
      {can('message.save') && (
        <PopoverMenuItem icon="webLibrary" label={t('messages.saved.save')} onClick={run(save)} />
      )}
      {can('message.pin') && (
        <PopoverMenuItem
          icon={isPinned ? 'unpin' : 'pin'}
          label={isPinned ? t('messages.group.pin.remove') : t('messages.group.pin.action')}
          onClick={run(togglePin)}
        />
      )}
    </PopoverMenu>
  );

  async function copyText() {
    try {
      await navigator.clipboard.writeText(wholeText(message.content));
      showToast(t('messages.interaction.copied'), 'success');
    } catch {
      showToast(t('messages.interaction.copy_failed'), 'error');
    }
  }
  async function save() {
    const savedId = await useImStore.getState().saveMessage(conversationId, id);
    showToast(savedId ? t('messages.saved.saved') : t('messages.saved.error'), savedId ? 'success' : 'error');
  }
  async function togglePin() {
    const isDone = await useImStore.getState().setGroupMessagePin(conversationId, id, !isPinned);
    if (!isDone) showToast(t('messages.group.pin.error'), 'error');
    else showToast(isPinned ? t('messages.group.pin.unpinned') : t('messages.group.pin.pinned'), 'success');
  }
}
