/**
 * Texts for pasted content, shown as a chip and in a viewer; `chars_only` holds the singular
 * before the bar and the plural after it, so a translation has to keep both forms in that order.
 */
export const pastedContent = {
  'pasted_content.chip.origin': 'Pasted',
  'pasted_content.chip.remove': 'Remove pasted content',
  'pasted_content.chip.info': '{lines} lines · {chars} chars',
  'pasted_content.chip.chars_only': '{chars} char | {chars} chars',
  'pasted_content.viewer.title': 'Pasted Content',
  'pasted_content.viewer.copied': 'Copied!',
  'pasted_content.viewer.copy': 'Copy',
} as const;
