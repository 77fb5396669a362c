import { memo, useMemo, useState } from 'react';
import { ScrollSentinel } from '../pages/ScrollSentinel';
import { highlightLines } from './highlightLines';
import './codeLines.css';

/** An attached log may have hundreds of thousands of lines. Rendering all of them at once would freeze the window. */
const FIRST_LINES = 1000;
const LINES_AHEAD = '3000px';

interface ArtifactSourceViewProps {
  text: string;
  language: string;
  wrapsLines: boolean;
}

export function ArtifactSourceView({ text, language, wrapsLines }: ArtifactSourceViewProps) {
  const [drawnCount, setDrawnCount] = useState(FIRST_LINES);
  const [lines, hasMore] = useMemo(() => {
    const all = text.split('\n');
    return [highlightLines(all.slice(0, drawnCount).join('\n'), language), all.length > drawnCount] as const;
  }, [text, language, drawnCount]);
  return (
    <div className={wrapsLines ? 'qv-code-lines is-wrapped selectable' : 'qv-code-lines selectable'}>
      {lines.map((html, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is identified by its number
        <SourceLine key={index} number={index + 1} html={html} />
      ))}
      {hasMore && <ScrollSentinel key={drawnCount} ahead={LINES_AHEAD} onNear={() => setDrawnCount(2 * drawnCount)} />}
    </div>
  );
}

/** Memoized, because most lines don't change while a text grows. */
const SourceLine = memo(function SourceLine({ number, html }: { number: number; html: string }) {
  return (
    <div className="qv-code-line">
      <span className="qv-code-line-number" data-number={number} />
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: the highlighter escapes the text */}
      <code dangerouslySetInnerHTML={{ __html: html || ' ' }} />
    </div>
  );
});
