/**
 * Russian texts for the profile menu and the sign-out dialog. Besides the usual question, the
 * dialog has a warning for changes that are not saved yet and a message for a session that could
 * not be removed, which asks the user to try again before closing the app.
 */
export const profile = {
  'profile.menu.settings': 'Параметры',
  'profile.menu.help': 'Справка и отзывы',
  'profile.menu.download': 'Скачать',
  'profile.menu.sign_out': 'Выйти',
  'profile.logout.title': 'Выход',
  'profile.logout.message': 'Действительно выйти? Чтобы снова пользоваться аккаунтом, нужно будет войти.',
  'profile.logout.unsaved': 'Последние изменения пока не удалось сохранить. Если выйти сейчас, они могут пропасть.',
  'profile.logout.confirm': 'Выйти',
  'profile.logout.cancel': 'Отмена',
  'profile.logout.failed':
    'Quorvanel не удалось надёжно удалить этот сеанс. Попробуйте выйти ещё раз, прежде чем закрыть приложение.',
};
