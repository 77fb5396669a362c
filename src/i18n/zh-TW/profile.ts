/**
 * Holds the Traditional Chinese texts of the profile menu and the sign-out dialog, which has
 * separate messages for unsaved changes and for a failed sign-out.
 */
export const profile = {
  'profile.menu.settings': '設定',
  'profile.menu.help': '說明與意見回饋',
  'profile.menu.download': '下載',
  'profile.menu.sign_out': '登出',
  'profile.logout.title': '登出',
  'profile.logout.message': '確定要登出嗎？之後需要重新登入才能存取你的帳戶。',
  'profile.logout.unsaved': '最近的變更尚未儲存成功。現在登出可能會遺失這些變更。',
  'profile.logout.confirm': '登出',
  'profile.logout.cancel': '取消',
  'profile.logout.failed': '未能安全登出。請再試一次，然後再關閉應用程式。',
};
