/**
 * Spanish labels for the inputs of a tool call, such as path, query or time limit; they are bare
 * nouns, without values.
 */
export const toolInput = {
  'tool_input.folder': 'Carpeta',
  'tool_input.timeout': 'Tiempo límite',
  'tool_input.scope': 'Ámbito',
  'tool_input.from': 'Origen',
  'tool_input.to': 'Destino',
  'tool_input.query': 'Consulta',
  'tool_input.path': 'Ruta',
  'tool_input.lines': 'Líneas',
  'tool_input.replace': 'Cambio',
  'tool_input.in_place': 'Reemplazo en el sitio',
};
