import { useEffect, useRef, useState } from 'react';
import { showToast } from '../../../foundation/toastStore';
import { useLocale } from '../../../i18n/localeStore';
import { PopoverMenu } from '../../../kit/menus/PopoverMenu';
import { TooltipIconButton } from '../../../kit/tooltips/TooltipIconButton';
import { createImCommandId } from '../../client/imRequests';
import { IM_TEXT_MAX_CODE_POINTS } from '../../durable/imText';
import { useImStore } from '../../imStore';
import { nameOf } from '../../nameOf';
import type { Sticker } from '../../stickers';
import { ComposerCard } from '../ComposerCard';
import { oneLine } from '../conversationTexts';
import { changeDraft, sendDraft, useDraft } from '../messagesScreen';
import { EmojiPicker } from './EmojiPicker';
import './ThreadComposer.css';

interface ThreadComposerProps {
  conversationId: string;
  /** Why nothing can be sent now, or null. */
  obstacle: string | null;
  /** Whether nothing can be sent any longer, so that the field is read-only. */
  isClosed: boolean;
  /** Whether the recipient can't understand stickers. */
  isTextOnly?: boolean;
  notice: string;
  onSent: () => void;
}

export function ThreadComposer({
  conversationId,
  obstacle,
  isClosed,
  isTextOnly,
  notice,
  onSent,
}: ThreadComposerProps) {
  const { t } = useLocale();
  const field = useRef<HTMLTextAreaElement>(null);
  const { text, replyTo } = useDraft(conversationId);
  const [picker, setPicker] = useState<Element | null>(null);
  const length = [...text.trim()].length;
  const canSend = length > 0 && length <= IM_TEXT_MAX_CODE_POINTS && !obstacle;

  // biome-ignore lint/correctness/useExhaustiveDependencies: focuses the field of each thread
  useEffect(() => field.current?.focus(), [conversationId]);

  async function send() {
    if (!canSend) return;
    const sending = sendDraft(conversationId);
    onSent();
    if (!(await sending)) showToast(t('messages.error.generic'), 'error');
  }

  function insert(emoji: string) {
    const { selectionStart: start = text.length, selectionEnd: end = text.length } = field.current ?? {};
    changeDraft(conversationId, { text: text.slice(0, start) + emoji + text.slice(end) });
    requestAnimationFrame(() => {
      field.current?.focus();
      field.current?.setSelectionRange(start + emoji.length, start + emoji.length);
    });
  }

  async function sendSticker(sticker: Sticker) {
    setPicker(null);
    const part = { id: createImCommandId(), type: 'sticker', version: 1, fallback: sticker.emoji, payload: sticker };
    const content = { schema_version: 1 as const, fallback_text: sticker.emoji, parts: [part] };
    changeDraft(conversationId, { replyTo: null });
    onSent();
    if (await useImStore.getState().sendContent(conversationId, content, replyTo)) return;
    changeDraft(conversationId, { replyTo });
    showToast(t('messages.error.generic'), 'error');
  }

  return (
    <>
      <ComposerCard
        className={obstacle ? 'is-closed' : ''}
        field={field}
        fieldProps={{
          // While an Agent's state is being reloaded, the user can continue typing.
          readOnly: isClosed,
          'aria-disabled': isClosed,
          'aria-label': t('messages.composer.placeholder'),
        }}
        text={text}
        placeholder={obstacle ?? t('messages.composer.placeholder')}
        sendLabel={t('messages.composer.send')}
        canSend={canSend}
        excess={length - IM_TEXT_MAX_CODE_POINTS}
        target={
          replyTo && {
            title: t('messages.reply.replying_to', { name: nameOf(replyTo.sender) }),
            text: oneLine(replyTo.content.fallback_text, replyTo.sender.kind === 'agent'),
            cancelLabel: t('messages.reply.cancel'),
            onCancel: () => changeDraft(conversationId, { replyTo: null }),
          }
        }
        notice={notice}
        onChange={(changed) => changeDraft(conversationId, { text: changed })}
        onSend={send}
      >
        {!isTextOnly && (
          <TooltipIconButton
            label={t('messages.picker.title')}
            icon="emoji"
            iconSize={17}
            className="qv-icon-button qv-icon-button--round"
            aria-haspopup="dialog"
            aria-expanded={picker !== null}
            disabled={obstacle !== null}
            onClick={(event) => setPicker(picker ? null : event.currentTarget)}
          />
        )}
      </ComposerCard>
      {picker && (
        <PopoverMenu
          anchorEl={picker}
          placement="top"
          align="end"
          solid
          role="dialog"
          ariaLabel={t('messages.picker.title')}
          className="qv-im-picker"
          onClose={() => setPicker(null)}
        >
          <EmojiPicker onPick={insert} onPickSticker={sendSticker} />
        </PopoverMenu>
      )}
    </>
  );
}
