/**
 * French account menu and sign-out dialogue. The unsaved text warns that recent changes may be
 * lost, while the failed text asks the user to sign out again before closing, because the session
 * could not be removed securely.
 */
export const profile = {
  'profile.menu.settings': 'Paramètres',
  'profile.menu.help': 'Aide et commentaires',
  'profile.menu.download': 'Télécharger',
  'profile.menu.sign_out': 'Se déconnecter',
  'profile.logout.title': 'Se déconnecter',
  'profile.logout.message':
    'Voulez-vous vraiment vous déconnecter ? Vous devrez vous reconnecter pour accéder à votre compte.',
  'profile.logout.unsaved':
    'Vos dernières modifications n’ont pas encore pu être enregistrées. Si vous vous déconnectez maintenant, elles risquent d’être perdues.',
  'profile.logout.confirm': 'Se déconnecter',
  'profile.logout.cancel': 'Annuler',
  'profile.logout.failed':
    'Quorvanel n’a pas pu supprimer cette session de façon sûre. Déconnectez-vous de nouveau avant de fermer l’application.',
};
