export const upload = {
  'upload.error.file_too_large': '"{name}" 파일이 최대 크기 {maxSize}를 초과합니다.',
  'upload.error.too_many': '메시지당 파일을 최대 {max}개까지 첨부할 수 있습니다.',
};
