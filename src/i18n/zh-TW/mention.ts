/**
 * Labels the kinds of mention chips in Traditional Chinese, one noun per kind.
 */
export const mention = {
  'mention.chip.note': '筆記',
  'mention.chip.notebook_source': '來源',
  'mention.chip.project_file': '專案檔案',
  'mention.chip.note_context': '筆記上下文 · 自動',
  'mention.chip.quote': '引用',
  'mention.chip.skill': '技能',
};
