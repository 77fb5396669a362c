/**
 * Simplified Chinese texts for remembered facts: whether one came from a conversation or from the
 * user, and the confirmation before it is deleted.
 */
export const harrowFin = {
  'harrow_fin.source.auto': '从对话中得知',
  'harrow_fin.source.manual': '由你添加',
  'harrow_fin.delete_confirm_title': '删除这条记忆？',
  'harrow_fin.delete_confirm_body': 'Zibbo 在对话中将不再使用这条记忆。',
  'harrow_fin.delete_confirm_action': '删除',
  'harrow_fin.delete_tooltip': '移除',
};
