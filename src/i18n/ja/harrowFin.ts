/**
 * Japanese confirmation for deleting a memory, saying chats will stop using it.
 */
export const harrowFin = {
  'harrow_fin.delete_confirm_title': 'このメモリを削除しますか？',
  'harrow_fin.delete_confirm_body': 'Zibbo は今後チャットでこの内容を使用しません。',
  'harrow_fin.delete_confirm_action': '削除',
};
