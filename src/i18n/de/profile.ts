/**
 * German text for the profile menu and the sign-out dialog. The dialog has separate texts for the
 * plain question, for recent changes that aren't saved yet and may be lost, and for a session that
 * couldn't be removed. That last one asks the user to sign out again before closing the app.
 * "Abmelden" stands under three keys (menu entry, title and button), so a new wording has to be
 * made in each.
 */
export const profile = {
  'profile.menu.settings': 'Einstellungen',
  'profile.menu.help': 'Hilfe & Feedback',
  'profile.menu.download': 'Herunterladen',
  'profile.menu.sign_out': 'Abmelden',
  'profile.logout.title': 'Abmelden',
  'profile.logout.message':
    'Möchtest du dich wirklich abmelden? Um dein Konto zu nutzen, musst du dich dann wieder anmelden.',
  'profile.logout.unsaved':
    'Deine letzten Änderungen konnten noch nicht gespeichert werden. Wenn du dich jetzt abmeldest, gehen sie vielleicht verloren.',
  'profile.logout.confirm': 'Abmelden',
  'profile.logout.cancel': 'Abbrechen',
  'profile.logout.failed':
    'Quorvanel konnte diese Sitzung nicht sicher entfernen. Melde dich noch einmal ab, bevor du die App schließt.',
};
