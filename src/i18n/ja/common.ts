/**
 * Japanese wording for shared buttons and general errors. The response_lost text promises that a
 * retry creates no duplicate, so it suits only actions that can be repeated without a second
 * effect.
 */
export const common = {
  'common.action_failed': '問題が発生しました。もう一度お試しください。',
  'common.response_lost':
    'サーバーから応答がありませんでしたが、完了している可能性があります。もう一度試しても、二重に作成されることはありません。',
  'common.close': '閉じる',
  'common.cancel': 'キャンセル',
  'common.confirm': '確認',
  'common.back': '戻る',
  'common.forward': '進む',
  'common.delete': '削除',
  'common.search': '検索',
  'common.unknown': '不明',
  'common.unknown_contact': '不明な連絡先',
  'common.more': 'その他',
  'common.load_more': 'さらに読み込む',
  'common.copy': 'コピー',
  'common.clear': 'クリア',
};
