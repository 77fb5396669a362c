import type { CSSProperties } from 'react';
import type { ShareCardTheme } from '../../render/message/actions/shareCardThemes';

/** Returns the colours of a theme as CSS variables. Set them as the style of the element that contains the card. */
export function cardColors(theme: ShareCardTheme): CSSProperties {
  return {
    '--card-bg': theme.background,
    '--card-text': theme.textColor,
    '--card-byline': theme.bylineColor,
    '--card-muted': theme.mutedColor,
    '--card-question': theme.questionColor,
    '--card-accent': theme.accentColor,
    '--card-tile': theme.logoTile,
    '--card-divider': theme.dividerColor,
    '--card-qr-border': theme.qrBorderColor,
    '--card-border': theme.cardBorder,
    '--card-mark': theme.quoteMarkColor,
    '--card-panel': theme.panelBg,
    '--card-panel-border': theme.panelBorder,
    '--card-swatch-border': theme.swatchBorder,
    '--card-tint': theme.isDark ? 'rgba(255, 255, 255, 0.08)' : 'rgba(0, 0, 0, 0.05)',
    '--card-line': theme.isDark ? 'rgba(255, 255, 255, 0.24)' : 'rgba(0, 0, 0, 0.16)',
  } as CSSProperties;
}
