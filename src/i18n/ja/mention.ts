/**
 * Japanese chip labels for mentioned items, with note context marked as automatic.
 */
export const mention = {
  'mention.chip.note': 'ノート',
  'mention.chip.notebook_source': 'ソース',
  'mention.chip.project_file': 'プロジェクトファイル',
  'mention.chip.note_context': 'ノートのコンテキスト · 自動',
  'mention.chip.quote': '引用',
  'mention.chip.skill': 'スキル',
};
