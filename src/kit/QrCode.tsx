import { useMemo } from 'react';
import { encode } from 'uqr';
import './QrCode.css';

interface QrCodeProps {
  text: string;
  /**
   * Error correction: how much of the code may be covered. "H" allows a third, "M" a seventh, but with larger squares.
   */
  level?: 'M' | 'H';
  /** The margin around the code, in squares. Can be 0 if the code is on a lighter surface. */
  quietZone?: number;
}

/** A QR code that fills its container. */
export function QrCode({ text, level = 'H', quietZone = 2 }: QrCodeProps) {
  const { data, size } = useMemo(() => encode(text, { ecc: level, border: quietZone }), [text, level, quietZone]);
  const squares = data.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')));
  return (
    <svg viewBox={`0 0 ${size} ${size}`} shapeRendering="crispEdges" aria-hidden className="qv-qr-code">
      <path d={squares.join('')} fill="currentColor" />
    </svg>
  );
}
