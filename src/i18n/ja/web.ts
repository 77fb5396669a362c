/**
 * Japanese texts for the web app: the temporary chat notice and the tool rail beside a
 * conversation. The notice makes a precise promise: the chat stays out of the history and creates
 * no new memories, but existing memories are still used. The rail covers text size, three text
 * widths, jumps to either end, and export. A conversation too long for image or PDF export gets
 * its own message that points to Markdown instead.
 */
export const web = {
  'web.incognito.title': '一時的なチャット',
  'web.incognito.description':
    'このチャットは履歴に表示されず、Zibbo が新しいメモリを作成することもありません。既存のメモリは引き続き使われます。',
  'web.rail.aria': '会話ツール',
  'web.rail.reading': '表示設定',
  'web.rail.text_size': '文字サイズ',
  'web.rail.width': '本文の幅',
  'web.rail.width_narrow': '狭い',
  'web.rail.width_standard': '標準',
  'web.rail.width_wide': '広い',
  'web.rail.to_top': '先頭に戻る',
  'web.rail.to_bottom': '最新へ移動',
  'web.rail.export_md': 'Markdown としてエクスポート',
  'web.rail.export': 'エクスポート',
  'web.rail.export_pdf': 'PDF としてエクスポート',
  'web.rail.export_png': '画像としてエクスポート',
  'web.rail.exporting': 'エクスポートを準備中…',
  'web.rail.export_failed': 'エクスポートに失敗しました',
  'web.rail.export_too_long':
    'この会話は長すぎるため、画像や PDF では書き出せません——代わりに Markdown を使用してください',
  'web.rail.connect': '接続とソース',
};
