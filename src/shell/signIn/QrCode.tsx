import { useMemo } from 'react';
import { encode } from 'uqr';

const QUIET_ZONE = 2;

/** Fills its container. A third of the code may be covered. */
export function QrCode({ text }: { text: string }) {
  const { data, size } = useMemo(() => encode(text, { ecc: 'H', border: QUIET_ZONE }), [text]);
  const squares = data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')));
  return (
    <svg viewBox={`0 0 ${size} ${size}`} shapeRendering="crispEdges" aria-hidden className="qv-qr-code">
      <path d={squares.join('')} fill="currentColor" />
    </svg>
  );
}
