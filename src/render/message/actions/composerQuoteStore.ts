import { create } from 'zustand';

export interface ComposerQuoteRequest {
  /** Markdown. */
  text: string;
  /** The name of the model that wrote it. */
  label: string;
  sourceMessageId?: string;
  sourceModelId?: string;
}

interface ComposerQuoteState {
  /** `nonce` distinguishes two requests for the same text. */
  pendingComposerQuote: (ComposerQuoteRequest & { nonce: number }) | null;
  requestComposerQuote(request: ComposerQuoteRequest): void;
  consumeComposerQuote(): void;
}

/** Passes a passage of a reply to the composer, where the user can ask about it. */
export const useComposerQuoteStore = create<ComposerQuoteState>()((set) => ({
  pendingComposerQuote: null,
  requestComposerQuote: (request) =>
    set((state) => ({ pendingComposerQuote: { ...request, nonce: (state.pendingComposerQuote?.nonce ?? 0) + 1 } })),
  consumeComposerQuote: () => set({ pendingComposerQuote: null }),
}));
