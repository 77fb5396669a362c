/**
 * Throws an error when rendered, so no disclaimer can appear.
 */
export function AiDisclaimer(): React.ReactNode {
  throw new Error('AiDisclaimer is not built yet');
}
