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

/** What somebody wrote. A part that this version doesn't know shows the text that came with it. */
export function MessageContent({ content }: { content: ImContent }) {
  return content.parts.map((part) => <MessagePart key={part.id} part={part} />);
}

/** Whether some of it is shown only to whoever presses on it. */
export function hasSpoiler({ parts }: ImContent): boolean {
  return parts.some(
    ({ type, version, payload }) =>
      version === 1 &&
      type === 'rich_text' &&
      (payload as RichTextPayload).entities.some((entity) => entity.type === 'spoiler'),
  );
}

function MessagePart({ part }: { part: ImContentPart }) {
  const { type, version, payload, fallback } = part;
  if (version === 1 && type === 'sticker' && isValidSticker(payload)) {
    const { sticker_id: id } = payload;
    return <img className="qv-im-sticker" src={stickerUrl(id)} alt={stickerLabel(id)} />;
  }
  const isText = version === 1 && type === 'rich_text';
  return (
    <div className="qv-im-text" dir="auto">
      {isText ? <RichText {...(payload as RichTextPayload)} /> : <PlainText text={fallback} />}
    </div>
  );
}
