export const upload = {
  'upload.error.file_too_large': 'File "{name}" exceeds the maximum size of {maxSize}.',
  'upload.error.too_many': 'You can attach up to {max} files per message.',
} as const;
