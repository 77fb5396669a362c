/**
 * Korean texts for the profile menu and the sign-out dialog. The unsaved text warns that recent
 * changes may be lost by signing out now, and failed asks the user to sign out again before
 * closing the app because the session could not be removed.
 */
export const profile = {
  'profile.menu.settings': '설정',
  'profile.menu.help': '도움말 및 의견',
  'profile.menu.download': '다운로드',
  'profile.menu.sign_out': '로그아웃',
  'profile.logout.title': '로그아웃',
  'profile.logout.message': '로그아웃하시겠습니까? 계정에 접근하려면 다시 로그인해야 합니다.',
  'profile.logout.unsaved': '최근 변경 사항을 아직 저장하지 못했습니다. 지금 로그아웃하면 사라질 수 있습니다.',
  'profile.logout.confirm': '로그아웃',
  'profile.logout.cancel': '취소',
  'profile.logout.failed': '이 세션을 안전하게 제거하지 못했습니다. 앱을 닫기 전에 다시 로그아웃해 보세요.',
};
