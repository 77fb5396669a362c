/**
 * Russian names for the actions that have keyboard shortcuts. The keys themselves are not part of
 * these texts, so a changed key binding needs no edit here.
 */
export const shortcuts = {
  'shortcuts.nav_messages': 'Открыть Сообщения',
  'shortcuts.new_message': 'Новое личное сообщение',
  'shortcuts.global_search': 'Поиск',
  'shortcuts.new_conversation': 'Новый разговор',
  'shortcuts.open_settings': 'Открыть параметры',
  'shortcuts.toggle_sidebar': 'Показать или скрыть боковую панель',
  'shortcuts.toggle_info_panel': 'Показать или скрыть сведения',
  'shortcuts.nav_chat': 'Перейти к чатам',
  'shortcuts.stop_streaming': 'Остановить ответ',
  'shortcuts.regenerate': 'Перегенерировать ответ',
  'shortcuts.screenshot': 'Сделать снимок экрана',
  'shortcuts.quick_ask': 'Быстрый вопрос',
};
