import type { LabelKey } from '../../../i18n/translate';

export interface ShareCardTheme {
  id: string;
  nameKey: LabelKey;
  /** A large quotation mark above the text, a bar beside it, or a panel around it. */
  quoteStyle: 'mark' | 'bar' | 'panel';
  background: string;
  textColor: string;
  bylineColor: string;
  mutedColor: string;
  questionColor: string;
  accentColor: string;
  /** "transparent": the provider's icon has no tile, and is a little larger. */
  logoTile: string;
  dividerColor: string;
  qrBorderColor: string;
  cardBorder: string;
  quoteMarkColor?: string;
  panelBg?: string;
  panelBorder?: string;
  /** The border of the swatch in the picker, while another theme is chosen. */
  swatchBorder: string;
  isDark: boolean;
}

const MINIMAL: ShareCardTheme = {
  id: 'minimal',
  nameKey: 'chat.share_card.theme.minimal',
  quoteStyle: 'mark',
  background: '#FFFFFF',
  textColor: '#1A1A1A',
  bylineColor: '#1A1A1A',
  mutedColor: '#9A9A96',
  questionColor: '#5F5F5A',
  accentColor: '#1A1A1A',
  logoTile: 'transparent',
  dividerColor: '#EEEDEA',
  qrBorderColor: '#E6E4DF',
  cardBorder: '#E8E6E1',
  quoteMarkColor: '#E7E5E0',
  swatchBorder: '#E6E4DF',
  isDark: false,
};

/**
 * In the order of the picker. The colours are independent of the app's theme, because a card looks the same in both.
 */
export const SHARE_CARD_THEMES: readonly ShareCardTheme[] = [
  MINIMAL,
  {
    id: 'editorial',
    nameKey: 'chat.share_card.theme.editorial',
    quoteStyle: 'bar',
    background: '#FCFBF8',
    textColor: '#211C14',
    bylineColor: '#211C14',
    mutedColor: '#8C857A',
    questionColor: '#5F5A4F',
    accentColor: '#1A1A1A',
    logoTile: '#EFEEE9',
    dividerColor: '#ECE9E1',
    qrBorderColor: '#E5E1D7',
    cardBorder: '#E7E2D6',
    swatchBorder: '#E2DDD2',
    isDark: false,
  },
  {
    id: 'violet',
    nameKey: 'chat.share_card.theme.violet',
    quoteStyle: 'panel',
    background: '#FFFFFF',
    textColor: '#1E1B2E',
    bylineColor: '#1A1A1A',
    mutedColor: '#8B88A0',
    questionColor: '#5E5B6B',
    accentColor: '#1A1A1A',
    logoTile: '#F2F1FE',
    dividerColor: '#EEEDF7',
    qrBorderColor: '#E7E5F6',
    cardBorder: '#E9E7F3',
    panelBg: '#F5F4FF',
    panelBorder: '#E9E7FB',
    swatchBorder: '#E4E2F5',
    isDark: false,
  },
  {
    id: 'graphite',
    nameKey: 'chat.share_card.theme.graphite',
    quoteStyle: 'bar',
    background: '#16171B',
    textColor: '#F1F0ED',
    bylineColor: '#CFC9FF',
    mutedColor: '#908E98',
    questionColor: '#B6B4BE',
    accentColor: '#8B80FF',
    logoTile: 'rgba(255,255,255,0.07)',
    dividerColor: 'rgba(255,255,255,0.09)',
    qrBorderColor: 'transparent',
    cardBorder: 'rgba(255,255,255,0.10)',
    swatchBorder: 'rgba(255,255,255,0.16)',
    isDark: true,
  },
];

export function getShareCardTheme(id: string): ShareCardTheme {
  return SHARE_CARD_THEMES.find((theme) => theme.id === id) ?? MINIMAL;
}

export function isShareCardTheme(id: string): boolean {
  return SHARE_CARD_THEMES.some((theme) => theme.id === id);
}
