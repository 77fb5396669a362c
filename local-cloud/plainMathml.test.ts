/*
 * Checks the text that remains of typeset formulas after `writePlainMathml`: styled letters and
 * equation numbers.
 */
import { beforeAll, expect, test } from 'vitest';
import { loadMathTypesetter, renderMath } from '../src/render/markdown/mathTypesetter';
import { writePlainMathml } from './plainMathml';

beforeAll(() => loadMathTypesetter());

/**
 * Replaces all that follows a formula with a space, hence the space at the end of the expected
 * texts, then drops tags and the invisible function sign.
 */
const textOf = (html: string) => html.replace(/<\/math>.*?(?=<math|$)/gs, ' ').replace(/<[^>]*>|\u2061/g, '');

test.each([
  ['\\mathbf{v} \\in \\mathbb{RX}^n', '𝐯∈ℝ𝕏n'],
  ['\\mathcal{LA}, \\mathfrak{gC}, \\boldsymbol{\\beta}, \\mathbf{12}', 'ℒ𝒜,𝔤ℭ,𝜷,𝟏𝟐'],
  ['\\boldsymbol{\\nabla\\phi\\epsilon}', '𝛁𝝓𝝐'],
  ['\\mathrm{d}x', 'dx'],
])('%s has the letters of its alphabet', (formula, text) => {
  expect(textOf(writePlainMathml(renderMath(formula, false)))).toBe(`${text} `);
});

test('equations have the numbers that they have in the app', () => {
  // Neither `\nonumber` nor `\tag` uses up a number, so `d` gets 2.
  const first = '\\begin{align}a&=1\\\\b&=2\\nonumber\\\\c&=3\\tag{$x_1$}\\\\d&=4\\end{align}';
  const html = [first, '\\begin{equation}e\\end{equation}'].map((formula) => renderMath(formula, true)).join('');
  expect(textOf(writePlainMathml(html))).toBe('a=1(1)b=2c=3(x1)d=4(2) e(3) ');
});
