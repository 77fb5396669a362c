/**
 * Japanese texts for taking a screenshot: choosing an area, marking it up, copying a colour and
 * reporting the outcome. The hint names dragging and the Esc key, so it has to agree with the real
 * controls. {shortcut} marks where the key for copying a colour goes. A refusal by the desktop has
 * its own message, saying that another try will ask again, apart from the general capture failure.
 */
export const screenshot = {
  'screenshot.hint': 'ドラッグして領域を選択 · Escキーでキャンセル',
  'screenshot.confirm': '確定',
  'screenshot.copied_to_clipboard': 'クリップボードにコピーしました',
  'screenshot.cancel': 'キャンセル',
  'screenshot.tool.rectangle': '長方形',
  'screenshot.tool.text': 'テキスト',
  'screenshot.tool.undo': '元に戻す',
  'screenshot.tool.redo': 'やり直す',
  'screenshot.tool.download': 'ファイルに保存',
  'screenshot.tool.cancel': 'キャンセル',
  'screenshot.tool.confirm': '確定',
  'screenshot.loupe.copy_color_hint': '{shortcut}を押して色をコピー',
  'screenshot.loupe.copied': 'コピーしました！',
  'screenshot.refused':
    'このデスクトップでは、アプリが画面を見ることが許可されていません。もう一度試すと、再び確認されます。',
  'screenshot.failed': '画面をキャプチャできませんでした',
};
