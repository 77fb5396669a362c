import type { CSSProperties } from 'react';
import { APP_ICON_GLYPHS } from './appIconGlyphs';

export type AppIconName = keyof typeof APP_ICON_GLYPHS;

interface AppIconProps {
  name: AppIconName;
  /** Width and height in px. */
  size?: number;
  color?: string;
  /** On the 24-unit grid. By default it follows the size, so that small icons don't look thin. */
  strokeWidth?: number;
  style?: CSSProperties;
  className?: string;
}

/** A line icon, hidden from screen readers: the control or text around it has to provide the name. */
export function AppIcon({ name, size = 16, color = 'currentColor', strokeWidth, style, className }: AppIconProps) {
  const Glyph = APP_ICON_GLYPHS[name];
  return (
    <Glyph
      aria-hidden
      focusable={false}
      className={className}
      size={size}
      color={color}
      strokeWidth={strokeWidth ?? strokeWidthFor(size)}
      style={{ flex: 'none', ...style }}
    />
  );
}

/** Keeps lines near 1.1 px on screen, within the weights that the glyphs are drawn for. */
function strokeWidthFor(size: number): number {
  return Math.min(2, Math.max(1.6, 27 / size));
}
