import { Fragment, type ReactNode } from 'react';

const TOKENS = [
  { mark: '`', Tag: 'code' },
  { mark: '**', Tag: 'strong' },
  { mark: '__', Tag: 'strong' },
  { mark: '~~', Tag: 's' },
  { mark: '*', Tag: 'em' },
  { mark: '_', Tag: 'em' },
] as const;

/** The few words of a reply that the mascot shows, without the renderer that the chat has for whole replies. */
export function InlineMarkdown({ text }: { text: string }) {
  return text.split(/\r\n|\n|\r/).map((line, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: lines have no other name
    <Fragment key={index}>
      {index > 0 && <br />}
      {renderLine(line)}
    </Fragment>
  ));
}

function renderLine(line: string): ReactNode {
  const found = TOKENS.flatMap(({ mark, Tag }) => {
    const start = line.indexOf(mark);
    const end = start < 0 ? -1 : line.indexOf(mark, start + mark.length);
    return end > start + mark.length ? [{ mark, Tag, start, end }] : [];
  });
  const [first] = found.toSorted((a, b) => a.start - b.start || b.mark.length - a.mark.length);
  if (!first) return line;
  const { mark, Tag, start, end } = first;
  return (
    <>
      {line.slice(0, start)}
      <Tag>{line.slice(start + mark.length, end)}</Tag>
      {renderLine(line.slice(end + mark.length))}
    </>
  );
}
