/**
 * French texts for pasted content, as a chip and in a viewer. The pipe in chars_only separates
 * singular from plural, so it must stay.
 */
export const pastedContent = {
  'pasted_content.chip.origin': 'Collé',
  'pasted_content.chip.remove': 'Retirer le contenu collé',
  'pasted_content.chip.info': '{lines} lignes · {chars} caractères',
  'pasted_content.chip.chars_only': '{chars} caractère | {chars} caractères',
  'pasted_content.viewer.title': 'Contenu collé',
  'pasted_content.viewer.copied': 'Copié !',
  'pasted_content.viewer.copy': 'Copier',
};
