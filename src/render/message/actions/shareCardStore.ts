import { create } from 'zustand';
import { readDeviceStorage, writeDeviceStorage } from '../../../foundation/device/deviceStorage';
import { isShareCardTheme } from './shareCardThemes';

const THEME_KEY = 'quorvanel:share-card-theme';
const QUESTION_KEY = 'quorvanel:share-card-include-question';
const SYNTHESIS_KEY = 'quorvanel:share-card-include-synthesis';

export interface ShareCardPayload {
  /** Markdown. */
  quote: string;
  /** If null, the card has no question line. */
  question: string | null;
  modelProvider: string;
  modelName: string;
}

interface ComparedAnswer {
  provider: string;
  name: string;
  content: string;
}

export interface ComparisonCardPayload {
  question: string;
  models: ComparedAnswer[];
  synthesis: ComparedAnswer | null;
}

interface ShareCardState {
  /** The share dialog is open while this is set. */
  payload: ShareCardPayload | null;
  /** The comparison dialog is open while this is set. */
  comparison: ComparisonCardPayload | null;
  /** May be the id of an unknown theme. Read it with `getShareCardTheme`. */
  themeId: string;
  includeQuestion: boolean;
  includeSynthesis: boolean;
  openShareCard(payload: ShareCardPayload): void;
  closeShareCard(): void;
  openComparisonCard(comparison: ComparisonCardPayload): void;
  closeComparisonCard(): void;
  setThemeId(id: string): void;
  setIncludeQuestion(isIncluded: boolean): void;
  setIncludeSynthesis(isIncluded: boolean): void;
}

/**
 * The content of the share dialogs, and the user's settings for the cards. All accounts on this device share the
 * settings.
 */
export const useShareCardStore = create<ShareCardState>()((set) => ({
  payload: null,
  comparison: null,
  themeId: storedThemeId(),
  includeQuestion: readDeviceStorage(QUESTION_KEY) !== 'false',
  includeSynthesis: readDeviceStorage(SYNTHESIS_KEY) !== 'false',

  openShareCard: (payload) => set({ payload }),
  closeShareCard: () => set({ payload: null }),
  openComparisonCard: (comparison) => set({ comparison }),
  closeComparisonCard: () => set({ comparison: null }),

  setThemeId(themeId) {
    writeDeviceStorage(THEME_KEY, themeId);
    set({ themeId });
  },
  setIncludeQuestion(includeQuestion) {
    writeDeviceStorage(QUESTION_KEY, String(includeQuestion));
    set({ includeQuestion });
  },
  setIncludeSynthesis(includeSynthesis) {
    writeDeviceStorage(SYNTHESIS_KEY, String(includeSynthesis));
    set({ includeSynthesis });
  },
}));

function storedThemeId(): string {
  const id = readDeviceStorage(THEME_KEY);
  return id !== null && isShareCardTheme(id) ? id : 'minimal';
}
