import type { LabelKey } from '../../../i18n/translate';
import { t } from '../../../i18n/translate';
import { PlainText } from '../../../kit/PlainText';
import { isValidSticker } from '../../stickers';
import type { ImContent, ImContentPart, RichText as RichTextPayload } from '../../wire/imContent';
import { RichText } from './RichText';
import './MessageContent.css';

const STICKER_URLS = import.meta.glob<string>('../stickers/*.webp', { eager: true, import: 'default', query: '?url' });

export const stickerUrl = (stickerId: string) => STICKER_URLS[`../stickers/${stickerId}.webp`];
export const stickerLabel = (stickerId: string) => t(`messages.sticker.${stickerId}` as LabelKey);

/** The content of a message. Parts that this version doesn't know show their fallback text. */
export function MessageContent({ content }: { content: ImContent }) {
  return content.parts.map((part) => <MessagePart key={part.id} part={part} />);
}

/** Whether a part of the text is hidden until it is clicked. */
export function hasSpoiler({ parts }: ImContent): boolean {
  return parts.some((part) => richTextOf(part)?.entities.some(({ type }) => type === 'spoiler'));
}

/** Returns the whole text. The fallback text of an Agent's long reply is cut off. */
export function wholeText({ parts }: ImContent): string {
  return parts.map((part) => richTextOf(part)?.text ?? part.fallback).join('\n');
}

function richTextOf({ type, version, payload }: ImContentPart): RichTextPayload | null {
  return type === 'rich_text' && version === 1 ? (payload as RichTextPayload) : null;
}

function MessagePart({ part }: { part: ImContentPart }) {
  const { type, version, payload, fallback } = part;
  if (version === 1 && type === 'sticker' && isValidSticker(payload)) {
    const { sticker_id: id } = payload;
    return <img className="qv-im-sticker" src={stickerUrl(id)} alt={stickerLabel(id)} />;
  }
  const richText = richTextOf(part);
  return (
    <div className="qv-im-text" dir="auto">
      {richText ? <RichText {...richText} /> : <PlainText text={fallback} />}
    </div>
  );
}
