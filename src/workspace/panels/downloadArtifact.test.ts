import { expect, test } from 'vitest';
import { artifactFileName } from './downloadArtifact';

test.each([
  { title: 'My  Chart', language: 'Python', sourceBlockIndex: 0, fileName: 'my_chart.py' },
  { title: 'Flow', language: 'mermaid', sourceBlockIndex: 0, fileName: 'flow.mmd' },
  { title: 'Poem', language: 'verse', sourceBlockIndex: 0, fileName: 'poem.txt' },
  { title: 'Notes.MD', language: 'markdown', fileName: 'Notes.MD' },
  { title: 'report', language: 'pdf', type: 'pdf', fileName: 'report.pdf' },
  { title: 'report.PDF', language: 'pdf', type: 'pdf', fileName: 'report.PDF' },
])('$title in $language is saved as $fileName', ({ fileName, ...artifact }) => {
  expect(artifactFileName(artifact as never)).toBe(fileName);
});
