/**
 * Russian texts for picking files from the user's library, with separate messages for an empty
 * library, a failed load and single files that could not be fetched.
 */
export const library = {
  'library.picker.desc': 'Выберите файлы из своей библиотеки.',
  'library.picker.empty': 'Ваша библиотека файлов пуста.',
  'library.picker.failed': 'Не удалось загрузить библиотеку файлов. Повторите попытку.',
  'library.picker.add': 'Добавить',
  'library.picker.attach': 'Прикрепить',
  'library.picker.fetch_failed': 'Некоторые файлы не удалось получить.',
};
