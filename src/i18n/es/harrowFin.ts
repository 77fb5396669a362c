/**
 * Spanish labels that tell whether a memory was learned from chats or added by the user, plus the
 * texts that confirm its deletion.
 */
export const harrowFin = {
  'harrow_fin.source.auto': 'Aprendido de tus conversaciones',
  'harrow_fin.source.manual': 'Añadido por ti',
  'harrow_fin.delete_confirm_title': '¿Eliminar este recuerdo?',
  'harrow_fin.delete_confirm_body': 'Zibbo dejará de usarlo en tus chats.',
  'harrow_fin.delete_confirm_action': 'Eliminar',
  'harrow_fin.delete_tooltip': 'Quitar',
};
