import { type ReactNode, useState } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { PlainText } from '../../../kit/PlainText';
import type { RichTextEntity, RichText as RichTextPayload } from '../../wire/imContent';

type Mark = RichTextEntity['type'];

const ELEMENTS = { bold: 'b', italic: 'i', underline: 'u', strikethrough: 's', code: 'code' } as const;

/** A text with its formatting. The formatted ranges may overlap. */
export function RichText({ text, entities }: RichTextPayload) {
  if (entities.length === 0) return <PlainText text={text} />;
  return splitMarked(text, entities).map(({ text: piece, marks, start }) => (
    <MarkedPiece key={start} text={piece} marks={marks} />
  ));
}

function MarkedPiece({ text, marks }: { text: string; marks: readonly Mark[] }) {
  const content = marks.reduce<ReactNode>(
    (inner, mark) => {
      if (mark === 'spoiler') return inner;
      const Element = ELEMENTS[mark];
      return <Element key={mark}>{inner}</Element>;
    },
    <PlainText text={text} />,
  );
  return marks.includes('spoiler') ? <Spoiler>{content}</Spoiler> : content;
}

function Spoiler({ children }: { children: ReactNode }) {
  const { t } = useLocale();
  const [isRevealed, setIsRevealed] = useState(false);
  return (
    <button
      type="button"
      className={isRevealed ? 'qv-spoiler is-revealed' : 'qv-spoiler'}
      aria-label={isRevealed ? undefined : t('messages.rich_text.reveal_spoiler')}
      title={isRevealed ? t('messages.rich_text.hide_spoiler') : undefined}
      onClick={() => setIsRevealed(!isRevealed)}
    >
      {children}
    </button>
  );
}

interface Piece {
  text: string;
  marks: Mark[];
  start: number;
}

/** The ranges are given in bytes of UTF-8. */
function splitMarked(text: string, entities: readonly RichTextEntity[]): Piece[] {
  const bytes = new TextEncoder().encode(text);
  const decoder = new TextDecoder();
  const borders = entities.flatMap(({ offset, length }) => [offset, offset + length]);
  const starts = [...new Set([0, ...borders, bytes.length])].sort((a, b) => a - b);
  return starts.slice(0, -1).map((start, index) => ({
    start,
    text: decoder.decode(bytes.subarray(start, starts[index + 1])),
    marks: entities.filter(({ offset, length }) => offset <= start && start < offset + length).map(({ type }) => type),
  }));
}
