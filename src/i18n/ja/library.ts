/**
 * Japanese file picker texts; an empty library and one that failed to load are worded differently.
 */
export const library = {
  'library.picker.desc': 'ファイルライブラリからファイルを選択します。',
  'library.picker.empty': 'ファイルライブラリは空です。',
  'library.picker.failed': 'ファイルライブラリを読み込めませんでした。もう一度お試しください。',
  'library.picker.add': '追加',
  'library.picker.attach': '添付',
  'library.picker.fetch_failed': '一部のファイルを取得できませんでした。',
};
