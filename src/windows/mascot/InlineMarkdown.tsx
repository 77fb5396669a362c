import { Fragment, type ReactNode } from 'react';
import { EMPHASIS, isEmphasis } from '../../foundation/text/markdownPlainText';

const CODE = /`([^`]+)`/g;
const TAGS: Record<string, 'code' | 'strong' | 's'> = { '`': 'code', '**': 'strong', __: 'strong', '~~': 's' };

/**
 * Renders the few words of a reply that the mascot shows. The chat's Markdown renderer is too large for this window.
 */
export function InlineMarkdown({ text }: { text: string }) {
  return text.split(/\r\n|\n|\r/).map((line, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: lines have no other key
    <Fragment key={index}>
      {index > 0 && <br />}
      {renderLine(line)}
    </Fragment>
  ));
}

function renderLine(line: string): ReactNode {
  const closed = [CODE, ...EMPHASIS]
    .flatMap((pattern) => [...line.matchAll(pattern)])
    .filter(({ 0: source, 1: words, index }) => isEmphasis(source, words, index, line));
  const [first] = closed.toSorted((a, b) => a.index - b.index);
  if (!first) return line;
  const [source, words = ''] = first;
  const Tag = TAGS[source.slice(0, (source.length - words.length) / 2)] ?? 'em';
  return (
    <>
      {line.slice(0, first.index)}
      <Tag>{words}</Tag>
      {renderLine(line.slice(first.index + source.length))}
    </>
  );
}
