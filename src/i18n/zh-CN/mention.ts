/**
 * Simplified Chinese labels that tell what kind of thing a mention refers to.
 */
export const mention = {
  'mention.chip.note': '笔记',
  'mention.chip.notebook_source': '来源',
  'mention.chip.project_file': '项目文件',
  'mention.chip.note_context': '笔记上下文 · 自动',
  'mention.chip.quote': '引用',
  'mention.chip.skill': '技能',
};
