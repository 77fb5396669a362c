/**
 * Simplified Chinese texts for choosing files from the library, with separate messages for an
 * empty library, a failed load and files that couldn't be fetched.
 */
export const library = {
  'library.picker.desc': '从文件库中选择文件。',
  'library.picker.empty': '你的文件库是空的。',
  'library.picker.failed': '无法加载文件库。请重试。',
  'library.picker.add': '添加',
  'library.picker.attach': '附加',
  'library.picker.fetch_failed': '部分文件无法获取。',
};
