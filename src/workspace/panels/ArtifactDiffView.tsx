/*
 * Draws two texts as one list of changed and unchanged lines, each with its old and new number and
 * a sign.
 */
import { useMemo } from 'react';
import { computeLineDiff } from './computeLineDiff';
import './codeLines.css';

const SIGNS = { add: '+', remove: '-', context: ' ' };

/** Shows the changes since the earlier version. */
export function ArtifactDiffView({ before, after }: { before: string; after: string }) {
  // The pair of numbers is the key of a row, so no two lines of the result may share both.
  const lines = useMemo(() => computeLineDiff(before, after), [before, after]);
  return (
    <div className="qv-code-lines qv-code-diff selectable">
      {lines.map(({ type, content, oldNum, newNum }) => (
        <div key={`${oldNum}:${newNum}`} className={`qv-code-line is-${type}`}>
          <span className="qv-code-line-number" data-number={oldNum} />
          <span className="qv-code-line-number" data-number={newNum} />
          <span className="qv-code-line-sign">{SIGNS[type]}</span>
          <code>{content || ' '}</code>
        </div>
      ))}
    </div>
  );
}
