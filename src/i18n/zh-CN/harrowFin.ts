export const harrowFin = {
  'harrow_fin.source.auto': '从对话中了解',
  'harrow_fin.source.manual': '由你添加',
  'harrow_fin.delete_confirm_title': '删除这条记忆？',
  'harrow_fin.delete_confirm_body': 'Zibbo 将不再在你的对话中使用它。',
  'harrow_fin.delete_confirm_action': '删除',
  'harrow_fin.delete_tooltip': '移除',
};
