/**
 * Explains in Traditional Chinese why a file can't be attached, and labels those that are. A limit
 * of one file has its own sentence without `{max}`; the names in braces must be kept exactly.
 */
export const upload = {
  'upload.error.file_too_large': '檔案「{name}」超過大小上限 {maxSize}。',
  'upload.error.too_many': '每則訊息最多可附加 {max} 個檔案。',
  'upload.error.only_one': '每則訊息只能附加 1 個檔案。',
  'upload.attached': '已附加：{names}',
  'upload.preview': '點選以預覽',
  'upload.remove': '移除',
  'upload.error.label': '錯誤',
  'upload.error.failed': '上傳失敗',
  'upload.error.unreadable': '無法讀取「{name}」。',
  'upload.error.empty': '「{name}」是空檔案。',
  'upload.error.image': '無法讀取圖片「{name}」',
  'upload.error.image_format': '請先將「{name}」轉換為 JPEG 或 PNG。',
};
