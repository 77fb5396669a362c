/**
 * French labels telling learned memories from those added by hand, plus the prompt that confirms a
 * deletion.
 */
export const harrowFin = {
  'harrow_fin.source.auto': 'Appris de vos conversations',
  'harrow_fin.source.manual': 'Ajouté par vous',
  'harrow_fin.delete_confirm_title': 'Supprimer ce souvenir ?',
  'harrow_fin.delete_confirm_body': 'Zibbo ne l’utilisera plus dans vos conversations.',
  'harrow_fin.delete_confirm_action': 'Supprimer',
  'harrow_fin.delete_tooltip': 'Retirer',
};
