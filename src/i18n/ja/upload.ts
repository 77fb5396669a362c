export const upload = {
  'upload.error.file_too_large': 'ファイル「{name}」は最大サイズ {maxSize} を超えています。',
  'upload.error.too_many': '1 件のメッセージに添付できるファイルは {max} 個までです。',
};
