/**
 * Japanese names for the actions that have keyboard shortcuts. The texts name the action and leave
 * out the keys, so a changed key binding needs no edit here. The two toggle entries are worded to
 * cover both showing and hiding, whichever state the panel is in.
 */
export const shortcuts = {
  'shortcuts.nav_messages': 'メッセージを開く',
  'shortcuts.new_message': '新しいダイレクトメッセージ',
  'shortcuts.global_search': '検索',
  'shortcuts.new_conversation': '新しい会話',
  'shortcuts.open_settings': '設定を開く',
  'shortcuts.toggle_sidebar': 'サイドバーの表示を切り替え',
  'shortcuts.toggle_info_panel': '情報パネルの表示を切り替え',
  'shortcuts.nav_chat': 'チャットへ移動',
  'shortcuts.stop_streaming': '生成を停止',
  'shortcuts.regenerate': '応答を再生成',
  'shortcuts.screenshot': 'スクリーンショットを撮る',
  'shortcuts.quick_ask': 'クイック質問',
};
