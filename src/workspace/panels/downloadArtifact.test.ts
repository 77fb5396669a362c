/*
 * Checks the file names for generated code, attached files and PDFs.
 */
import { expect, test } from 'vitest';
import { artifactFileName } from './downloadArtifact';

// Two spaces become a single underscore. A row's own id replaces the default one, which makes
// "Notes.MD" an attachment that keeps its capitals.
test.each([
  { title: 'My  Chart', language: 'Python', fileName: 'my_chart.py' },
  { title: 'Flow', language: 'mermaid', fileName: 'flow.mmd' },
  { title: 'Poem', language: 'verse', fileName: 'poem.txt' },
  { id: 'attachment-1', title: 'Notes.MD', language: 'markdown', fileName: 'Notes.MD' },
  { title: 'report', language: 'pdf', type: 'pdf', fileName: 'report.pdf' },
  { title: 'report.PDF', language: 'pdf', type: 'pdf', fileName: 'report.PDF' },
])('$title in $language is saved as $fileName', ({ fileName, ...artifact }) => {
  expect(artifactFileName({ id: 'artifact-m1-0', ...artifact } as never)).toBe(fileName);
});
