/** What the reader selected in rendered Markdown, as Markdown again. */
export function selectionToMarkdown(_selection: Selection | null): string {
  throw new Error('selectionToMarkdown is not built yet');
}
