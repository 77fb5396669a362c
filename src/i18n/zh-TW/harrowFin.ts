export const harrowFin = {
  'harrow_fin.delete_confirm_title': '刪除這則記憶？',
  'harrow_fin.delete_confirm_body': 'Zibbo 將不再於你的對話中使用它。',
  'harrow_fin.delete_confirm_action': '刪除',
};
