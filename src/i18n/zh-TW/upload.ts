export const upload = {
  'upload.error.file_too_large': '檔案「{name}」超過大小上限 {maxSize}。',
  'upload.error.too_many': '每則訊息最多可附加 {max} 個檔案。',
};
