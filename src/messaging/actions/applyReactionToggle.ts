import { isSingleEmojiReaction } from '../wire/isSingleEmojiReaction';
import type { ImMessage } from '../wire/messages';

/** Optimistic update: returns the message as it will be after the server has accepted the reaction. */
export function applyReactionToggle(message: ImMessage, emoji: string, chosen: boolean): ImMessage {
  if (!isSingleEmojiReaction(emoji)) return message;
  const { items } = message.reactions;
  const known = items.find((item) => item.emoji === emoji);
  const toggled = known
    ? items.map((item) => {
        if (item !== known) return item;
        return { ...item, chosen, count: Math.max(0, item.count + Number(chosen) - Number(item.chosen)) };
      })
    : [...items, ...(chosen ? [{ emoji, count: 1, chosen }] : [])];
  return { ...message, reactions: { ...message.reactions, items: toggled.filter((item) => item.count > 0) } };
}
