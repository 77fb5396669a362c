/**
 * Simplified Chinese texts for the profile menu and the sign-out dialog. The dialog has a separate
 * warning that recent changes may be lost, and its failure text asks the user to try again before
 * closing the app.
 */
export const profile = {
  'profile.menu.settings': '设置',
  'profile.menu.help': '帮助与反馈',
  'profile.menu.download': '下载',
  'profile.menu.sign_out': '登出',
  'profile.logout.title': '退出登录',
  'profile.logout.message': '确定要退出登录吗？之后需要重新登录才能访问你的账户。',
  'profile.logout.unsaved': '最近的更改尚未保存成功。现在退出登录可能会丢失这些更改。',
  'profile.logout.confirm': '退出登录',
  'profile.logout.cancel': '取消',
  'profile.logout.failed': '未能安全退出登录。请再试一次，然后再关闭应用。',
};
