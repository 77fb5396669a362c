/**
 * Japanese sidebar labels; collapse and expand are separate texts, each naming the action for the
 * opposite state.
 */
export const sidebar = {
  'sidebar.title.chat': 'チャット',
  'sidebar.search': '検索',
  'sidebar.new_chat': '新しい会話',
  'sidebar.collapse': 'サイドバーを閉じる',
  'sidebar.resize': 'ドラッグしてサイズを変更',
  'sidebar.expand': 'サイドバーを開く',
};
