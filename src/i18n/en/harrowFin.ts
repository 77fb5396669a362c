export const harrowFin = {
  'harrow_fin.source.auto': 'Auto',
  'harrow_fin.source.manual': 'Manual',
  'harrow_fin.delete_confirm_title': 'Delete confirm title',
  'harrow_fin.delete_confirm_body': 'Delete confirm body',
  'harrow_fin.delete_confirm_action': 'Delete confirm action',
  'harrow_fin.delete_tooltip': 'Delete tooltip',
} as const;
