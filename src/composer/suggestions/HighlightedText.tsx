import './HighlightedText.css';

/** A text with the characters at the given positions in the accent colour. */
export function HighlightedText({ text, indices = [] }: { text: string; indices?: readonly number[] }) {
  const runs: { text: string; isHighlighted: boolean }[] = [];
  for (let index = 0; index < text.length; index += 1) {
    const isHighlighted = indices.includes(index);
    const run = runs.at(-1);
    if (run?.isHighlighted === isHighlighted) run.text += text.charAt(index);
    else runs.push({ text: text.charAt(index), isHighlighted });
  }
  return runs.map((run, index) =>
    run.isHighlighted ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: a run has no other identity
      <mark key={index} className="qv-highlighted-text">
        {run.text}
      </mark>
    ) : (
      run.text
    ),
  );
}
