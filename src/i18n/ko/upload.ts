/**
 * Korean texts for attaching files and for the ways that can fail. A limit above one uses {max},
 * so a limit of 5 reads "최대 5개", while only_one has the single file written in. The messages that
 * concern one file quote its {name}, and {names} in the attached text stands for the whole list.
 */
export const upload = {
  'upload.error.file_too_large': '"{name}" 파일이 최대 크기 {maxSize}를 초과합니다.',
  'upload.error.too_many': '메시지당 파일을 최대 {max}개까지 첨부할 수 있습니다.',
  'upload.error.only_one': '메시지당 파일을 1개만 첨부할 수 있습니다.',
  'upload.attached': '첨부됨: {names}',
  'upload.preview': '클릭하여 미리보기',
  'upload.remove': '제거',
  'upload.error.label': '오류',
  'upload.error.failed': '업로드하지 못했습니다',
  'upload.error.unreadable': '"{name}" 파일을 읽을 수 없습니다.',
  'upload.error.empty': '"{name}" 파일이 비어 있습니다.',
  'upload.error.image': '"{name}" 이미지를 읽지 못했습니다',
  'upload.error.image_format': '"{name}" 파일을 먼저 JPEG 또는 PNG로 변환하세요.',
};
