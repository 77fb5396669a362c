/**
 * Texts for attaching files and for the reasons a file is turned down. `maxSize` needs its unit,
 * since the text adds none: '25 MB' gives 'exceeds the maximum size of 25 MB.' A limit of one file
 * has its own text, `only_one`, because `too_many` is worded in the plural.
 */
export const upload = {
  'upload.error.file_too_large': 'File "{name}" exceeds the maximum size of {maxSize}.',
  'upload.error.too_many': 'You can attach up to {max} files per message.',
  'upload.error.only_one': 'You can attach only one file per message.',
  'upload.attached': 'Attached: {names}',
  'upload.preview': 'Click to preview',
  'upload.remove': 'Remove',
  'upload.error.label': 'Error',
  'upload.error.failed': 'Upload failed',
  'upload.error.unreadable': '"{name}" can\'t be read.',
  'upload.error.empty': '"{name}" is empty.',
  'upload.error.image': 'Failed to decode image "{name}"',
  'upload.error.image_format': '"{name}" has to be converted to JPEG or PNG first.',
} as const;
