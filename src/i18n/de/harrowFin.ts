/**
 * German text for a list of memories, telling those learned from chats from those the user added,
 * and for confirming a deletion. The confirmation body tells the user what deleting changes: the
 * memory is no longer used in chats.
 */
export const harrowFin = {
  'harrow_fin.source.auto': 'Aus Chats gelernt',
  'harrow_fin.source.manual': 'Von dir hinzugefügt',
  'harrow_fin.delete_confirm_title': 'Diese Erinnerung löschen?',
  'harrow_fin.delete_confirm_body': 'Zibbo verwendet sie dann nicht mehr in deinen Chats.',
  'harrow_fin.delete_confirm_action': 'Löschen',
  'harrow_fin.delete_tooltip': 'Entfernen',
};
