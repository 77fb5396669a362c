export const upload = {
  'upload.error.file_too_large': '文件「{name}」超过最大限制 {maxSize}。',
  'upload.error.too_many': '每条消息最多可附加 {max} 个文件。',
};
