/*
 * Shows one item of a thread: either a message from the server or one that is still on its way
 * out. The outgoing kind has no server message, so the reactions, the tools and the menu, which
 * need one, are left out for it, and its foot shows the state of sending instead. Two pieces of
 * state control the extras: whether the item is active, which shows the tools, and the place of
 * the open menu, which hides them. The tools, the Enter key and a right click all open the same
 * menu by setting that place.
 */
import { memo, type ReactNode, useState } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../../kit/tooltips/TooltipIconButton';
import { formatTimeOfDay } from '../../../render/message/formatTimeOfDay';
import { AgentReplyText } from '../../agents/screens/AgentReplyText';
import { AgentSource } from '../../agents/screens/AgentSource';
import type { ImOutgoingItem } from '../../imState';
import { useImStore } from '../../imStore';
import { nameOf } from '../../nameOf';
import type { ImMessage } from '../../wire/messages';
import { ActorAvatar } from '../ActorAvatar';
import { isAgent, oneLine } from '../conversationTexts';
import { replyTo } from '../messagesScreen';
import { hasSpoiler, MessageContent } from './MessageContent';
import { MessageMenu } from './MessageMenu';
import { Quote } from './Quote';
import type { MessageRow } from './threadRows';
import { toggleReaction } from './toggleReaction';
import './MessageItem.css';

interface MessageItemProps {
  row: MessageRow;
  /** Shown below the user's last message. */
  delivery: 'sent' | 'delivered' | 'read' | 'saved' | null;
  /**
   * The article gets a tabIndex of 0 or -1 from this. With -1 it is skipped by the Tab key but can
   * still be focused by a click or by code.
   */
  isTabStop: boolean;
  /** Why there is no reply from an Agent. */
  children?: ReactNode;
}

/** One message. Those from others are plain text on the left, the user's own are bubbles on the right. */
export const MessageItem = memo(function MessageItem({ row, delivery, isTabStop, children }: MessageItemProps) {
  const { locale } = useLocale();
  const { item, isOwn, isFirst, isLast } = row;
  const [isActive, setIsActive] = useState(false);
  // Null while the menu is closed. The value is also the position, so there is no separate flag
  // that could disagree with it.
  const [menu, setMenu] = useState<MenuPlace | null>(null);
  const message = item.kind === 'server' ? item.message : null;
  // An item that isn't from the server is an outgoing one, which carries its own sender and
  // content.
  const { sender, content } = message ?? (item as ImOutgoingItem);
  const isByAgent = sender.kind === 'agent';
  // Undefined for an outgoing item, so no origin is shown until the server's message takes its
  // place.
  const origin = message?.forward_origin;
  // The label is read aloud when the message gets the focus, which would reveal a spoiler before
  // it is clicked. Such a message is announced by its sender alone.
  const spokenText = hasSpoiler(content) ? '' : `: ${oneLine(content.fallback_text, isByAgent)}`;
  // Conditions that don't hold leave false or undefined here, which is filtered out before
  // joining. For an outgoing item only "failed" is marked as such; "sending" and
  // "membership-stale" both count as waiting.
  const classes = [
    'qv-im-message',
    isOwn && 'is-own',
    isFirst && 'is-first',
    isLast && 'is-last',
    item.kind === 'outgoing' && (item.status === 'failed' ? 'is-failed' : 'is-waiting'),
  ];

  return (
    <article
      data-message-id={message?.id}
      className={classes.filter(Boolean).join(' ')}
      aria-label={nameOf(sender) + spokenText}
      tabIndex={isTabStop ? 0 : -1}
      title={isOwn && !delivery && message ? formatTimeOfDay(message.created_at, locale) : undefined}
      onPointerEnter={() => setIsActive(true)}
      onPointerLeave={() => setIsActive(false)}
      onFocus={({ target }) => {
        // After a click in the menu, the focus returns here, but the pointer may be elsewhere.
        if (target.matches(':focus-visible')) setIsActive(true);
      }}
      onBlur={({ currentTarget, relatedTarget }) => {
        // In React, blur also bubbles up from the elements inside. Moving from the article to one
        // of its buttons must not hide the tools, so only a target outside counts. If the focus
        // goes nowhere, relatedTarget is null, contains returns false, and the tools disappear.
        if (!currentTarget.contains(relatedTarget)) setIsActive(false);
      }}
      onKeyDown={(event) => {
        // Enter on a button inside the message bubbles up to here too. Only when the article
        // itself has the focus does the key open the menu; otherwise the button must get its
        // normal click.
        if (event.key !== 'Enter' || event.target !== event.currentTarget || !message) return;
        event.preventDefault();
        // There is no pointer position for a key press, so the menu is placed at the article.
        setMenu({ anchor: event.currentTarget });
      }}
      onContextMenu={(event) => {
        // While text is selected, the browser's own menu appears, with which the selection can be
        // copied. It also appears for an outgoing message, which has no menu of its own.
        if (!message || window.getSelection()?.toString()) return;
        event.preventDefault();
        setMenu({ point: { x: event.clientX, y: event.clientY } });
      }}
    >
      {!isOwn && isFirst && <ActorAvatar actor={sender} size={28} />}
      {!isOwn && isFirst && message && (
        <header>
          <b className="qv-im-sender qv-truncate" dir="auto">
            {nameOf(sender)}
          </b>
          {message.agent_provenance && <AgentSource provenance={message.agent_provenance} />}
          <time dateTime={message.created_at}>{formatTimeOfDay(message.created_at, locale)}</time>
        </header>
      )}
      {origin && <ForwardedFrom name={origin.sender_name} />}
      <Quote item={item} />
      {isByAgent || (origin && isAgent(origin.sender_id)) ? (
        <AgentReplyText content={content} />
      ) : (
        <MessageContent content={content} />
      )}
      {message && <Reactions message={message} />}
      {item.kind === 'outgoing' ? (
        <OutgoingFoot item={item} />
      ) : (
        delivery && <DeliveryFoot time={item.message.created_at} delivery={delivery} />
      )}
      {children}
      {message && isActive && !menu && <MessageTools message={message} onMenu={setMenu} />}
      {message && menu && (
        <MessageMenu
          message={message}
          anchorEl={menu.anchor}
          anchorPoint={menu.point}
          onClose={() => {
            setMenu(null);
            // The pointer may have left the message while the menu was open.
            setIsActive(false);
          }}
        />
      )}
    </article>
  );
});

/**
 * Where the menu opens: at an element for the keyboard and the tools, or at the pointer for a
 * right click. The callers here set one of the two.
 */
interface MenuPlace {
  anchor?: Element;
  point?: { x: number; y: number };
}

/**
 * Reacting and replying are offered only if the conversation allows them, while the menu button is
 * there regardless. The react button opens the same menu as the last one. Both pass the article as
 * the anchor and not themselves, because opening the menu removes the tools, and a removed button
 * has no position.
 */
function MessageTools({ message, onMenu }: { message: ImMessage; onMenu: (place: MenuPlace) => void }) {
  const { t } = useLocale();
  const capabilities = useImStore((state) => state.conversations[message.conversation_id]?.capabilities ?? []);
  return (
    <div role="toolbar" className="qv-im-tools" aria-label={t('messages.message.actions')}>
      {capabilities.includes('message.react') && (
        <TooltipIconButton
          label={t('messages.reaction.add')}
          icon="react"
          onClick={(event) => onMenu({ anchor: event.currentTarget.closest('article') ?? undefined })}
        />
      )}
      {capabilities.includes('message.reply') && (
        <TooltipIconButton label={t('messages.reply.action')} icon="reply" onClick={() => replyTo(message)} />
      )}
      <TooltipIconButton
        label={t('messages.message.actions')}
        icon="more"
        aria-haspopup="menu"
        onClick={(event) => onMenu({ anchor: event.currentTarget.closest('article') ?? undefined })}
      />
    </div>
  );
}

/**
 * The origin can lack a name. Then the line is left out instead of showing an empty one.
 */
function ForwardedFrom({ name }: { name: string | null }) {
  const { t } = useLocale();
  return name ? <p className="qv-im-from">{t('messages.saved.forwarded_from', { name })}</p> : null;
}

function Reactions({ message }: { message: ImMessage }) {
  const { t } = useLocale();
  const { items } = message.reactions;
  // Without this, a message with no reactions would still get an empty container.
  if (items.length === 0) return null;
  return (
    <div className="qv-im-reactions">
      {items.map(({ emoji, count, chosen }) => (
        <button
          key={emoji}
          type="button"
          aria-pressed={chosen}
          aria-label={t('messages.reaction.label', { emoji, count })}
          onClick={() => toggleReaction(message, emoji)}
        >
          <span className="qv-im-emoji">{emoji}</span>
          {count}
        </button>
      ))}
    </div>
  );
}

/**
 * Joins the time and the state with a dot. For "saved" the state is null and gets filtered out, so
 * only the time remains, without a dangling separator.
 */
function DeliveryFoot({ time, delivery }: { time: string; delivery: NonNullable<MessageItemProps['delivery']> }) {
  const { t, locale } = useLocale();
  const state = {
    sent: t('messages.delivery.sent'),
    delivered: t('messages.delivery.delivered'),
    read: t('messages.delivery.read'),
    saved: null,
  }[delivery];
  return <div className="qv-im-foot">{[formatTimeOfDay(time, locale), state].filter(Boolean).join(' · ')}</div>;
}

/** The state of an unsent message. If sending failed, it can be sent again or discarded. */
function OutgoingFoot({ item }: { item: ImOutgoingItem }) {
  const { t } = useLocale();
  const { conversationId, errorCode, localId, replyToMessageId, status, isRefused } = item;
  // Read without subscribing, because only the actions are needed and a change in the store
  // shouldn't render the foot again.
  const { retrySend, sendAgain, discardSend } = useImStore.getState();
  const discard = () => discardSend(conversationId, localId);
  if (status === 'sending') {
    return (
      <div className="qv-im-foot">
        <AppIcon name="clock" size={12} strokeWidth={2} />
        {t('messages.send.sending')}
      </div>
    );
  }
  // The user has to decide here: after the membership has changed, the message is either sent
  // again or discarded. Sending again uses a different action from the retry of a failed message
  // below.
  if (status === 'membership-stale') {
    return (
      <div role="alert" className="qv-notice qv-notice--warning qv-im-stale">
        <AppIcon name="users" size={15} />
        <span>
          {t('messages.send.membership_changed')}
          <span className="qv-im-stale-actions">
            <Button size="small" onClick={() => sendAgain(conversationId, localId)}>
              {t('messages.send.send_again')}
            </Button>
            <Button size="small" variant="quiet" onClick={discard}>
              {t('messages.send.discard')}
            </Button>
          </span>
        </span>
      </div>
    );
  }
  // A deleted thread takes its messages along, so NOT_FOUND means the message that this one replies to.
  const isTargetGone = replyToMessageId !== null && errorCode === 'NOT_FOUND';
  // Used only if the message was refused; any other failure shows the generic text. A refused
  // reply with NOT_FOUND says that its target is unavailable, while the same code on a message
  // that replies to nothing says that the thread is.
  const refusal = isTargetGone ? 'messages.reply.target_unavailable' : 'messages.thread.unavailable_title';
  return (
    <div role="alert" className="qv-im-foot is-failed">
      <AppIcon name="error" size={13} strokeWidth={2} />
      {t(isRefused ? refusal : 'messages.error.generic')}
      {/* Only a refused message can be discarded. Any other may already have reached the cloud. */}
      {isRefused ? (
        <button type="button" className="qv-link" onClick={discard}>
          {t('messages.send.discard')}
        </button>
      ) : (
        <button type="button" className="qv-link" onClick={() => retrySend(conversationId, localId)}>
          {t('messages.send.retry')}
        </button>
      )}
    </div>
  );
}
