import { expect, test } from 'vitest';
import { getFileTypeInfo, isPdfFile, isTextPreviewableFile, languageForFileName } from './fileTypes';

test.each([
  ['report.PDF', undefined, 'PDF'],
  ['Archive.tar.gz', undefined, 'GZip Archive'],
  ['notes', 'text/plain', 'Text File'],
  ['photo.heic', 'image/heic', 'Image'],
  ['script.mjs', 'text/javascript', 'Text File'],
  ['script.mjs', 'application/javascript', 'JavaScript'],
  ['data.bin', 'application/octet-stream', 'File'],
  ['notes.constructor', undefined, 'File'],
])('%s (%s) is called "%s"', (fileName, mimeType, label) => {
  expect(getFileTypeInfo(fileName, mimeType).label).toBe(label);
});

test('files are recognized as text, as PDFs and by their language', () => {
  expect(
    ['main.rs', 'config.toml', 'README.md', 'readme.rtf', 'notes', 'a.'].filter((name) => isTextPreviewableFile(name)),
  ).toEqual(['main.rs', 'config.toml', 'README.md']);
  expect(isPdfFile('scan', 'application/pdf')).toBe(true);
  expect(['App.tsx', '.env', 'run.ZSH'].map(languageForFileName)).toEqual(['typescript', 'text', 'bash']);
});
