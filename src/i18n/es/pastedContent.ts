/**
 * Spanish texts for pasted content, as a chip and in a viewer. `chars_only` holds singular and
 * plural around a bar: 1 gives "1 carácter", 5 gives "5 caracteres".
 */
export const pastedContent = {
  'pasted_content.chip.origin': 'Pegado',
  'pasted_content.chip.remove': 'Quitar contenido pegado',
  'pasted_content.chip.info': '{lines} líneas · {chars} caracteres',
  'pasted_content.chip.chars_only': '{chars} carácter | {chars} caracteres',
  'pasted_content.viewer.title': 'Contenido pegado',
  'pasted_content.viewer.copied': '¡Copiado!',
  'pasted_content.viewer.copy': 'Copiar',
};
