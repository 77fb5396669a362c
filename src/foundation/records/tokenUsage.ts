/** 0 where the provider reported nothing. */
export interface TokenUsage {
  promptTokens: number;
  completionTokens: number;
}
