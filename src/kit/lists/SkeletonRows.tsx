/** Placeholders for rows of text while they load. */
export function SkeletonRows({ count, rowHeight }: { count: number; rowHeight: number }) {
  return (
    <div aria-hidden>
      {WIDTHS.slice(0, count).map((width) => (
        <div key={width} style={{ display: 'flex', alignItems: 'center', height: rowHeight, paddingInline: 12 }}>
          <div className="qv-skeleton" style={{ width: `${width}%` }} />
        </div>
      ))}
    </div>
  );
}

/** In percent. Uneven, like the lengths of titles. */
const WIDTHS = [58, 72, 46, 66, 52, 77, 61, 49];
