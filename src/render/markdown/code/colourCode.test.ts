/*
 * Colours code in growing slices, passing each result on as the earlier one, and expects the same
 * parts as when it is coloured at once.
 */
import { expect, test } from 'vitest';
import { type ColouredCode, colourCode } from './colourCode';

/**
 * At 19 characters a line, this is 2850 characters: more than one part of 2000, so its first part
 * is finished.
 */
const LINES = "let a = f(b, 'c');\n".repeat(150);

test.each([
  { what: 'lines', language: 'js', code: LINES + LINES },
  { what: 'a comment that is closed later', language: 'js', code: `${LINES}/* ${LINES}*/\n${LINES}` },
  { what: 'a text that is closed later', language: 'python', code: `${LINES}"""${LINES}"""\n${LINES}` },
  { what: 'a call with its parenthesis far away', language: 'js', code: `${LINES}call${'\n'.repeat(3000)}(a)` },
  { what: 'a very long line', language: 'json', code: `[\n${'{"a": 1},'.repeat(900)}\n]` },
  { what: 'an unknown language', language: 'none', code: LINES },
])('code that grows looks as if it were coloured at once: $what', ({ language, code }) => {
  let arriving: ColouredCode | undefined;
  // The 70 extra characters let the last slice reach the end of the code, whatever its length.
  for (let end = 0; end < code.length + 70; end += 70) {
    arriving = colourCode(code.slice(0, end), language, arriving);
    // True for every ninth step: 0, 630, 1260.
    if (end % 9 === 0) expect(arriving.parts).toEqual(colourCode(code.slice(0, end), language).parts);
  }
  expect(arriving?.parts).toEqual(colourCode(code, language).parts);
});

test('finished parts of growing code are reused', () => {
  const earlier = colourCode(LINES, 'js');
  const later = colourCode(`${LINES}let d;`, 'js', earlier);
  expect(later.parts[0]).toBe(earlier.parts[0]);
  expect(colourCode(`${LINES}let d;`, 'js', later)).toBe(later);
});
