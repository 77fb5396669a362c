/**
 * Simplified Chinese texts for attaching files and for upload errors. A `{max}` of 5 gives
 * "每条消息最多可附加 5 个文件。". Chinese nouns don't change with the number, so one form is enough, and the
 * text for a single file has its number written in.
 */
export const upload = {
  'upload.error.file_too_large': '文件「{name}」超过最大限制 {maxSize}。',
  'upload.error.too_many': '每条消息最多可附加 {max} 个文件。',
  'upload.error.only_one': '每条消息只能附加 1 个文件。',
  'upload.attached': '已附加：{names}',
  'upload.preview': '点击预览',
  'upload.remove': '移除',
  'upload.error.label': '错误',
  'upload.error.failed': '上传失败',
  'upload.error.unreadable': '无法读取「{name}」。',
  'upload.error.empty': '「{name}」是空文件。',
  'upload.error.image': '无法读取图片「{name}」',
  'upload.error.image_format': '请先将「{name}」转换为 JPEG 或 PNG。',
};
