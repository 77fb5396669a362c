/** 0 where the provider reported nothing. */
export interface TokenUsage {
  promptTokens: number;
  completionTokens: number;
  /** The answer was cut off because it had used all the tokens that it may have. */
  isUsedUp?: true;
}
