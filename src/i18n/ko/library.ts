/**
 * Korean texts for picking files from the library. An empty library, a library that failed to load
 * and a failure to fetch some of the chosen files have separate messages.
 */
export const library = {
  'library.picker.desc': '파일 라이브러리에서 파일을 선택하세요.',
  'library.picker.empty': '파일 라이브러리가 비어 있습니다.',
  'library.picker.failed': '파일 라이브러리를 불러오지 못했습니다. 다시 시도하세요.',
  'library.picker.add': '추가',
  'library.picker.attach': '첨부',
  'library.picker.fetch_failed': '일부 파일을 가져오지 못했습니다.',
};
