/**
 * Russian names for the right panel's info, files and outline tabs.
 */
export const rightPanel = {
  'right_panel.tab.info': 'Сведения',
  'right_panel.tab.files': 'Файлы',
  'right_panel.tab.outline': 'Структура',
};
