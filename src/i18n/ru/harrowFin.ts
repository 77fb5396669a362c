/**
 * Russian labels that show whether a memory came from conversations or was added by the user, plus
 * the texts for confirming its deletion.
 */
export const harrowFin = {
  'harrow_fin.source.auto': 'Из ваших разговоров',
  'harrow_fin.source.manual': 'Добавлено вами',
  'harrow_fin.delete_confirm_title': 'Удалить это воспоминание?',
  'harrow_fin.delete_confirm_body': 'Zibbo больше не будет использовать его в ваших чатах.',
  'harrow_fin.delete_confirm_action': 'Удалить',
  'harrow_fin.delete_tooltip': 'Удалить',
};
