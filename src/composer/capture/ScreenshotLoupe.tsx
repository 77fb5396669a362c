import { useLayoutEffect, useRef, useState } from 'react';
import { detectPlatform } from '../../foundation/device/runtime';
import { useLocale } from '../../i18n/localeStore';

const SIZE = 120;
const ZOOM = 4;
const OFFSET = 20;

interface ScreenshotLoupeProps {
  snapshot: HTMLCanvasElement | null;
  pointer: { x: number; y: number };
  onPick: (color: string | null) => void;
}

/** The pixels around the pointer, enlarged, with the colour of the one in the middle. */
export function ScreenshotLoupe({ snapshot, pointer, onPick }: ScreenshotLoupeProps) {
  const { t } = useLocale();
  const canvas = useRef<HTMLCanvasElement>(null);
  const [color, setColor] = useState<string | null>(null);
  const { x, y } = pointer;

  // biome-ignore lint/correctness/useExhaustiveDependencies: `onPick` only stores the colour
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d', { willReadFrequently: true });
    if (!context || !snapshot) return;
    const scaleX = snapshot.width / window.innerWidth;
    const scaleY = snapshot.height / window.innerHeight;
    const [width, height] = [(SIZE / ZOOM) * scaleX, (SIZE / ZOOM) * scaleY];
    context.clearRect(0, 0, SIZE, SIZE);
    context.imageSmoothingEnabled = false;
    context.drawImage(snapshot, x * scaleX - width / 2, y * scaleY - height / 2, width, height, 0, 0, SIZE, SIZE);
    const picked = pickLoupeColor(context);
    setColor(picked);
    onPick(picked);
  }, [snapshot, x, y]);

  const left = x + OFFSET + SIZE + OFFSET > window.innerWidth ? x - OFFSET - SIZE - 10 : x + OFFSET;
  const top = y + OFFSET + SIZE + 30 > window.innerHeight ? y - OFFSET - SIZE - 30 : y + OFFSET;
  const shortcut = detectPlatform() === 'mac' ? '⌘C' : 'Ctrl+C';
  return (
    <div className="qv-screenshot-loupe" style={{ left, top, width: SIZE }}>
      <canvas ref={canvas} width={SIZE} height={SIZE} />
      <p>
        LOC {Math.round(x)}, {Math.round(y)}
      </p>
      {color && (
        <p>
          <i style={{ background: color }} /> {color}
        </p>
      )}
      <p>{t('screenshot.loupe.copy_color_hint', { shortcut })}</p>
    </div>
  );
}

/** Returns the colour of the pixel in the middle. */
function pickLoupeColor(context: CanvasRenderingContext2D): string {
  const rgb = context.getImageData(SIZE / 2, SIZE / 2, 1, 1).data.slice(0, 3);
  return `#${[...rgb].map((part) => part.toString(16).padStart(2, '0')).join('')}`.toUpperCase();
}
