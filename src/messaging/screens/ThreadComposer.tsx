/*
 * Renders the writing area of one thread: the text field, the line with the message being replied
 * to, and a picker for emoji and stickers. Text and reply live in the draft store under the
 * conversation's id, not in this component, so each thread keeps its own. Typing, picking an emoji
 * and cancelling a reply all go through `changeDraft`, and the field shows what the store then
 * returns. Sending empties the draft first and hands the content to the message store afterwards.
 */
import { useEffect, useRef, useState } from 'react';
import { LiquidGlassComposerCard } from '../../composer/LiquidGlassComposerCard';
import type { Sticker } from '../../foundation/stickers';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../shell/kit/AppIcon';
import { PopoverMenu } from '../../shell/kit/PopoverMenu';
import { TooltipButton } from '../../shell/kit/TooltipButton';
import { TooltipIconButton } from '../../shell/kit/TooltipIconButton';
import { createImCommandId } from '../client/imRequests';
import { useImStore } from '../imStore';
import type { ImMessage } from '../wire/messages';
import { EmojiPicker } from './EmojiPicker';
import { changeDraft, useDraft } from './messagesScreen';
import '../../composer/SendButton.css';
import './ThreadComposer.css';

/** The cloud takes no longer text. */
const MAX_CODE_POINTS = 4096;

interface ThreadComposerProps {
  conversationId: string;
  /** Why nothing can be sent now. */
  obstacle: string | null;
  /** Nothing can be sent any more, so there is nothing to write either. */
  isClosed: boolean;
  /** Whoever reads it understands no stickers. */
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
  // Gives access to the real textarea, which holds the focus and the selection that `insert`
  // needs.
  const field = useRef<HTMLTextAreaElement>(null);
  const { text, replyTo } = useDraft(conversationId);
  // The button that opened the picker, kept as the anchor of the popover. Null means that the
  // picker is closed.
  const [picker, setPicker] = useState<Element | null>(null);
  // Spreading counts code points instead of UTF-16 units, so "a😀" counts as 2 and not 3. Spaces
  // around the text don't count.
  const length = [...text.trim()].length;
  const canSend = length > 0 && length <= MAX_CODE_POINTS && !obstacle;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each thread opens ready to write
  useEffect(() => field.current?.focus(), [conversationId]);

  // Sends the text of the draft. The check is repeated here because the Enter key gets here
  // without the button, which is disabled when nothing can be sent.
  async function send() {
    if (!canSend) return;
    // Text and reply are kept together, so that one call can put both back after a failure.
    const sent = { text, replyTo };
    // Emptied before the wait, so the field is free for the next message while this one is being
    // stored.
    changeDraft(conversationId, { text: '', replyTo: null });
    onSent();
    const isStored = await useImStore.getState().sendText(conversationId, sent.text, sent.replyTo);
    // What never became a message isn't lost.
    if (!isStored && !isListed(conversationId, sent.text)) {
      changeDraft(conversationId, sent);
      showToast(t('messages.error.generic'), 'error');
    }
  }

  // Replaces the selection with the emoji, or inserts it at the caret if nothing is selected.
  // Without a field it goes to the end. With "abcd" and "bc" selected, start is 1 and end is 3,
  // which leaves "a", the emoji and "d".
  function insert(emoji: string) {
    const { selectionStart: start = text.length, selectionEnd: end = text.length } = field.current ?? {};
    changeDraft(conversationId, { text: text.slice(0, start) + emoji + text.slice(end) });
    // The caret can be placed only after React has rendered the new value. It goes behind the
    // emoji, counted in UTF-16 units like the selection itself: from start 1, an emoji of length 2
    // puts it at 3.
    requestAnimationFrame(() => {
      field.current?.focus();
      field.current?.setSelectionRange(start + emoji.length, start + emoji.length);
    });
  }

  function sendSticker(sticker: Sticker) {
    setPicker(null);
    // The emoji stands in for the sticker wherever only text is shown, such as the reply line here
    // or the conversation list.
    const part = { id: createImCommandId(), type: 'sticker', version: 1, fallback: sticker.emoji, payload: sticker };
    const content = { schema_version: 1 as const, fallback_text: sticker.emoji, parts: [part] };
    void useImStore.getState().sendContent(conversationId, content, replyTo);
    // Only the reply is used up. `changeDraft` merges the change, so text that is already written
    // stays in the field.
    changeDraft(conversationId, { replyTo: null });
    onSent();
  }

  return (
    <>
      <LiquidGlassComposerCard className={obstacle ? 'qv-im-composer-card is-closed' : 'qv-im-composer-card'}>
        {replyTo && <ReplyLine message={replyTo} onCancel={() => changeDraft(conversationId, { replyTo: null })} />}
        <div className="qv-im-composer-line">
          <textarea
            ref={field}
            className="qv-im-composer-text"
            rows={1}
            dir="auto"
            value={text}
            // While an Agent's state is asked for again the user goes on writing.
            readOnly={isClosed}
            aria-disabled={isClosed}
            placeholder={obstacle ?? t('messages.composer.placeholder')}
            aria-label={t('messages.composer.placeholder')}
            onChange={(event) => changeDraft(conversationId, { text: event.target.value })}
            onKeyDown={(event) => {
              if (event.key === 'Escape' && replyTo) changeDraft(conversationId, { replyTo: null });
              // Shift+Enter falls through to the textarea and starts a new line. During
              // composition, Enter confirms the input method's suggestion and must not send a
              // half-written word.
              if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
              event.preventDefault();
              void send();
            }}
          />
          {length > MAX_CODE_POINTS && <span className="qv-im-excess">{MAX_CODE_POINTS - length}</span>}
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
          <TooltipButton
            className="qv-send-button"
            aria-label={t('messages.composer.send')}
            tooltip={t('messages.composer.send')}
            disabled={!canSend}
            onClick={send}
          >
            <AppIcon name="arrowUp" size={16} strokeWidth={2} />
          </TooltipButton>
        </div>
      </LiquidGlassComposerCard>
      <p className="qv-ai-disclaimer">{notice}</p>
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

function ReplyLine({ message, onCancel }: { message: ImMessage; onCancel: () => void }) {
  const { t } = useLocale();
  return (
    <div className="quorvanel-reply-quote qv-im-reply">
      <div className="quorvanel-reply-quote-open">
        <span className="quorvanel-reply-quote-title">
          {t('messages.reply.replying_to', { name: message.sender.display_name })}
        </span>
        <span className="quorvanel-reply-quote-text" dir="auto">
          {message.content.fallback_text}
        </span>
      </div>
      <TooltipIconButton label={t('messages.reply.cancel')} icon="close" iconSize={15} onClick={onCancel} />
    </div>
  );
}

/**
 * Tells whether the text is already in the thread as an outgoing item. If the thread has no
 * message window the result is undefined, which `send` treats like false, so the text returns to
 * the field.
 */
const isListed = (id: string, text: string) =>
  useImStore
    .getState()
    .messageWindows[id]?.items.some(
      (item) => item.kind === 'outgoing' && item.content.fallback_text.trim() === text.trim(),
    );
