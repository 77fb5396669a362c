/**
 * Gives the file library picker its Traditional Chinese texts, with separate messages for a
 * library that fails to load and for single files that can't be fetched.
 */
export const library = {
  'library.picker.desc': '從檔案庫選擇檔案。',
  'library.picker.empty': '你的檔案庫是空的。',
  'library.picker.failed': '無法載入檔案庫。請重試。',
  'library.picker.add': '新增',
  'library.picker.attach': '附加',
  'library.picker.fetch_failed': '部分檔案無法取得。',
};
