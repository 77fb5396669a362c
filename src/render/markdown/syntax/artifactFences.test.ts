/*
 * Checks how artifact fences are recognised, numbered and cut out of replies. Info strings are
 * parsed on their own, then the fence parser is compared with the HTML of the renderer, since both
 * must count fences alike. The last test splits one reply in its growing and its complete form.
 */
import { expect, test } from 'vitest';
import { renderMarkdown } from '../renderMarkdown';
import { parseArtifactFenceInfo, splitSettledArtifactSegments, splitStreamingArtifactSegments } from './artifactFences';
import { parseCodeFences } from './codeFences';

// The first word is the language, so `artifact` counts only after it. The last non-empty value of
// a repeated key wins.
test.each([
  ['html', null],
  ['artifact html', null],
  ['html Artifact', { lang: 'html', type: 'html' }],
  ['MD artifact id= id=a id="" title=“One two"', { lang: 'md', type: 'markdown', id: 'a', title: 'One two' }],
  ['tsx artifact title=x id=b', { lang: 'tsx', type: 'code', id: 'b', title: 'x' }],
  [`svg artifact title="Mara's day" id='c'`, { lang: 'svg', type: 'svg', id: 'c', title: "Mara's day" }],
])('the info string %s is parsed', (info, artifact) => {
  expect(parseArtifactFenceInfo(info)).toEqual(artifact);
});

test.each([
  'a\n```js\n1\n```\n~~~\n2\n```\n~~~\n````md\n```\n3\n````\n```',
  '```markdown\n```js\n1\n```\n```svg artifact\n2\n```\n```\n',
  '```npm i``` b\n```\r\n1\r\n```\r\n',
])('fences have the same index and code as their elements: %j', (text) => {
  const html = renderMarkdown(text);
  // Tags are stripped but entities aren't decoded, so the samples need code without characters
  // that HTML escapes.
  const drawn = Array.from(
    html.matchAll(/data-fence-index="(\d+)"[\s\S]*?<code>([\s\S]*?)<\/code>/g),
    ([, index, code = '']) => [Number(index), code.replace(/<[^>]+>/g, '')],
  );
  // Two empty lists would also be equal.
  expect(drawn.length).toBeGreaterThan(0);
  expect(parseCodeFences(text).map((fence) => [fence.fenceIndex, fence.content])).toEqual(drawn);
});

const REPLY = 'a\n```js\n1\n```\n```svg artifact id=s\n<svg/>\n```\nb\n```svg artifact id=s\n<svg>';

test('drawings are separated from the text of a reply, whose fences keep their index', () => {
  const drawing = (fenceIndex: number) => ({ kind: 'artifact', occurrence: expect.objectContaining({ fenceIndex }) });
  const before = { kind: 'markdown', text: 'a\n```js\n1\n```', fenceIndexBase: 5 };

  expect(splitStreamingArtifactSegments(REPLY, 5)).toEqual([
    before,
    drawing(6),
    { kind: 'markdown', text: 'b', fenceIndexBase: 7 },
    drawing(7),
  ]);
  // The open drawing stays text here. Its base is 5 + 2 = 7, after fences 5 and 6.
  expect(splitSettledArtifactSegments(REPLY, 5)).toEqual([
    before,
    drawing(6),
    { kind: 'markdown', text: 'b\n```svg artifact id=s\n<svg>', fenceIndexBase: 7 },
  ]);
  expect(splitSettledArtifactSegments('```svg\n<svg/>\n```', 0)).toBeNull();
});
