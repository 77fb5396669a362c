import { getFileTypeInfo } from './fileTypes';

const FONT_SIZES: Record<number, number> = { 3: 7.4, 4: 6.4 };

interface FileTypeBadgeProps {
  fileName: string;
  mimeType?: string;
  /** Height in px. */
  size?: number;
}

/** A page with a folded corner, in the colour of the file type. */
export function FileTypeBadge({ fileName, mimeType, size = 28 }: FileTypeBadgeProps) {
  const { label, color, iconText } = getFileTypeInfo(fileName, mimeType);
  const text = [...iconText].slice(0, 4).join('');
  return (
    <svg
      role="img"
      aria-label={label}
      viewBox="0 0 23 28"
      width={Math.round(size * 0.82)}
      height={size}
      style={{ flex: 'none' }}
    >
      <path d="M3 0h12.5L23 7.5V25a3 3 0 0 1-3 3H3a3 3 0 0 1-3-3V3a3 3 0 0 1 3-3Z" fill={color} />
      <path d="M15.5 0 23 7.5h-5a2.5 2.5 0 0 1-2.5-2.5Z" fill="#FFFFFF" fillOpacity={0.45} />
      <text
        x={11.5}
        y={20.5}
        textAnchor="middle"
        fill="var(--text-on-solid)"
        fontFamily="var(--font-sans)"
        fontSize={FONT_SIZES[text.length] ?? 8.4}
        fontWeight={700}
        letterSpacing={0}
      >
        {text}
      </text>
    </svg>
  );
}
