/**
 * German text for the chip and viewer that show pasted text. The chip has two size labels: 12
 * lines with 340 characters read "12 Zeilen · 340 Zeichen", while 'chars_only' leaves the line
 * count out.
 */
export const pastedContent = {
  'pasted_content.chip.origin': 'Eingefügt',
  'pasted_content.chip.remove': 'Eingefügten Text entfernen',
  'pasted_content.chip.info': '{lines} Zeilen · {chars} Zeichen',
  'pasted_content.chip.chars_only': '{chars} Zeichen',
  'pasted_content.viewer.title': 'Eingefügter Text',
  'pasted_content.viewer.copied': 'Kopiert!',
  'pasted_content.viewer.copy': 'Kopieren',
};
