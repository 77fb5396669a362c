/**
 * Russian texts for the pasted-text chip and its viewer. Counts follow a colon, as in "Строк: 5",
 * which reads correctly for any number, whereas "5 строк" would need other endings for 1 or 2.
 */
export const pastedContent = {
  'pasted_content.chip.origin': 'Вставлено',
  'pasted_content.chip.remove': 'Удалить вставленный текст',
  'pasted_content.chip.info': 'Строк: {lines} · символов: {chars}',
  'pasted_content.chip.chars_only': 'Символов: {chars}',
  'pasted_content.viewer.title': 'Вставленный текст',
  'pasted_content.viewer.copied': 'Скопировано!',
  'pasted_content.viewer.copy': 'Копировать',
};
