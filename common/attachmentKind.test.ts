import { expect, test } from 'vitest';
import { attachmentKind } from './attachmentKind';

test.each([
  ['photo.jpg', 'image/jpeg', 'image'],
  ['photo.avif', 'Image/AVIF; q=1', 'image'],
  ['photo.heic', 'image/heic', 'file'],
  ['scan.tif', 'image/tiff', 'file'],
  ['Report.PDF ', 'application/octet-stream', 'pdf'],
  ['report', 'application/pdf', 'pdf'],
  ['report.pdf', 'text/plain', 'file'],
  ['notes', '', 'file'],
])('%s of type %j is of kind %s', (fileName, mimeType, kind) => {
  expect(attachmentKind(mimeType, fileName)).toBe(kind);
});
