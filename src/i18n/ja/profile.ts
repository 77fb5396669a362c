/**
 * Japanese texts for the profile menu and the sign-out dialog. Besides the normal question,
 * unsaved warns that recent changes may be lost by signing out now, and failed tells the user to
 * sign out again before closing the app because the session could not be removed.
 */
export const profile = {
  'profile.menu.settings': '設定',
  'profile.menu.help': 'ヘルプ＆フィードバック',
  'profile.menu.download': 'ダウンロード',
  'profile.menu.sign_out': 'サインアウト',
  'profile.logout.title': 'サインアウト',
  'profile.logout.message': 'サインアウトしますか？アカウントを使うには、もう一度サインインが必要です。',
  'profile.logout.unsaved': '最近の変更をまだ保存できていません。今サインアウトすると、失われる可能性があります。',
  'profile.logout.confirm': 'サインアウト',
  'profile.logout.cancel': 'キャンセル',
  'profile.logout.failed':
    'このセッションを安全に削除できませんでした。アプリを閉じる前に、もう一度サインアウトしてください。',
};
