/**
 * Spanish texts for the profile menu and for signing out. The sign-out texts cover the normal
 * question, a warning that unsaved changes may be lost, and a failure to remove the session, which
 * asks the user to sign out again before closing the app.
 */
export const profile = {
  'profile.menu.settings': 'Configuración',
  'profile.menu.help': 'Ayuda y comentarios',
  'profile.menu.download': 'Descargar',
  'profile.menu.sign_out': 'Cerrar sesión',
  'profile.logout.title': 'Cerrar sesión',
  'profile.logout.message':
    '¿Seguro que quieres cerrar sesión? Tendrás que volver a iniciarla para acceder a tu cuenta.',
  'profile.logout.unsaved':
    'Tus últimos cambios aún no se han podido guardar. Si cierras sesión ahora, podrían perderse.',
  'profile.logout.confirm': 'Cerrar sesión',
  'profile.logout.cancel': 'Cancelar',
  'profile.logout.failed':
    'Quorvanel no pudo eliminar esta sesión de forma segura. Vuelve a cerrar sesión antes de cerrar la aplicación.',
};
