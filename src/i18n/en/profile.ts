/**
 * Texts of the profile menu and of the dialog that confirms signing out. `unsaved` warns of
 * changes that may be lost, so it belongs before the user confirms, while `failed` reports that
 * the session couldn't be removed and asks for another try before the app is closed.
 */
export const profile = {
  'profile.menu.settings': 'Settings',
  'profile.menu.help': 'Help & Feedback',
  'profile.menu.download': 'Download',
  'profile.menu.sign_out': 'Sign Out',
  'profile.logout.title': 'Sign Out',
  'profile.logout.message': "Are you sure you want to sign out? You'll need to sign in again to access your account.",
  'profile.logout.unsaved': "Your latest changes couldn't be saved yet. They may be lost if you sign out now.",
  'profile.logout.confirm': 'Sign Out',
  'profile.logout.cancel': 'Cancel',
  'profile.logout.failed':
    "Quorvanel couldn't securely remove this session. Try signing out again before closing the app.",
} as const;
