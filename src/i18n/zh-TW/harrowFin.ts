/**
 * Words the confirmation shown before a memory is deleted, in Traditional Chinese.
 */
export const harrowFin = {
  'harrow_fin.delete_confirm_title': '刪除這則記憶？',
  'harrow_fin.delete_confirm_body': 'Zibbo 在對話中將不再使用這則記憶。',
  'harrow_fin.delete_confirm_action': '刪除',
};
