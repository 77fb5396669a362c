/**
 * Korean type labels for mention chips; note_context is marked as automatic, which sets it apart
 * from a plain note.
 */
export const mention = {
  'mention.chip.note': '노트',
  'mention.chip.notebook_source': '소스',
  'mention.chip.project_file': '프로젝트 파일',
  'mention.chip.note_context': '노트 컨텍스트 · 자동',
  'mention.chip.quote': '인용',
  'mention.chip.skill': '스킬',
};
