import { memo, useMemo } from 'react';
import { highlightLines } from './highlightLines';
import './codeLines.css';

interface ArtifactSourceViewProps {
  text: string;
  language: string;
  wrapsLines: boolean;
}

export function ArtifactSourceView({ text, language, wrapsLines }: ArtifactSourceViewProps) {
  const lines = useMemo(() => highlightLines(text, language), [text, language]);
  return (
    <div className={wrapsLines ? 'qv-code-lines is-wrapped selectable' : 'qv-code-lines selectable'}>
      {lines.map((html, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its number
        <SourceLine key={index} number={index + 1} html={html} />
      ))}
    </div>
  );
}

/** Most lines stay as they are while a text grows. */
const SourceLine = memo(function SourceLine({ number, html }: { number: number; html: string }) {
  return (
    <div className="qv-code-line">
      <span className="qv-code-line-number" data-number={number} />
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: the highlighter escapes the text */}
      <code dangerouslySetInnerHTML={{ __html: html || ' ' }} />
    </div>
  );
});
