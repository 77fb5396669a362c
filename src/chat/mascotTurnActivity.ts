/** Reports one chat turn to the desktop mascot. */
export interface MascotTurnActivity {
  readonly turnId: string;
  startThinking(): void;
  deepenThinking(): void;
  searching(): void;
  appendResponse(text: string): void;
  creatingImage(): void;
  complete(finalText?: string): void;
  fail(): void;
  stop(): void;
}
