import { useMemo } from 'react';
import { encode } from 'uqr';
import './QrCode.css';

interface QrCodeProps {
  text: string;
  /** How much may be covered: "H" a third, "M" a seventh, for larger squares. */
  level?: 'M' | 'H';
  /** In squares. The lighter surface around the code may serve instead. */
  quietZone?: number;
}

/** Fills its container. */
export function QrCode({ text, level = 'H', quietZone = 2 }: QrCodeProps) {
  const { data, size } = useMemo(() => encode(text, { ecc: level, border: quietZone }), [text, level, quietZone]);
  const squares = data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')));
  return (
    <svg viewBox={`0 0 ${size} ${size}`} shapeRendering="crispEdges" aria-hidden className="qv-qr-code">
      <path d={squares.join('')} fill="currentColor" />
    </svg>
  );
}
