import type { ShareCardTheme } from '../../render/message/actions/shareCardThemes';

type QuoteStyle = ShareCardTheme['quoteStyle'];

/** Left, top and width in pixels. */
const LINES: Record<QuoteStyle, [number, number, number][]> = {
  mark: [
    [8, 21, 23],
    [8, 27, 15],
  ],
  bar: [
    [16, 15, 15],
    [16, 22, 11],
  ],
  panel: [[13, 24, 14]],
};

/** A miniature of the card, which shows how it highlights the quote. */
export function ThemeSwatchPreview({ quoteStyle }: { quoteStyle: QuoteStyle }) {
  return (
    <span className={`qv-share-swatch is-${quoteStyle}`}>
      {LINES[quoteStyle].map(([left, top, width]) => (
        <i key={top} style={{ left, top, width }} />
      ))}
    </span>
  );
}
