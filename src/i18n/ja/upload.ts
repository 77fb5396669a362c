/**
 * Japanese texts for attaching files and for the ways that can fail. The limit per message has two
 * forms: too_many carries {max}, while only_one spells out a limit of one. Unreadable, empty and
 * oversized files get separate messages that name the file, and image_format asks for a conversion
 * to JPEG or PNG first.
 */
export const upload = {
  'upload.error.file_too_large': 'ファイル「{name}」は最大サイズ {maxSize} を超えています。',
  'upload.error.too_many': '1 件のメッセージに添付できるファイルは {max} 個までです。',
  'upload.error.only_one': '1 件のメッセージに添付できるファイルは 1 個だけです。',
  'upload.attached': '添付しました: {names}',
  'upload.preview': 'クリックしてプレビュー',
  'upload.remove': '削除',
  'upload.error.label': 'エラー',
  'upload.error.failed': 'アップロードできませんでした',
  'upload.error.unreadable': '「{name}」を読み取れません。',
  'upload.error.empty': '「{name}」は空です。',
  'upload.error.image': '画像「{name}」を読み取れませんでした',
  'upload.error.image_format': '「{name}」を先に JPEG または PNG に変換してください。',
};
