/*
 * Checks the id prefixes on a small handmade SVG, then on each bundled logo.
 */
import { expect, test } from 'vitest';
import { CONNECTOR_LOGOS } from './connectorLogos';
import { prefixSvgIds } from './prefixSvgIds';

test('the ids of a logo get a prefix, and its size is replaced', () => {
  const svg = `<?xml version="1.0"?><!-- made by hand --><svg width="9" height='9' style="x" viewBox="0 0 1 1">
<linearGradient id="g"/><path fill="url(#g)"/><use xlink:href="#g"/></svg>`;
  // The dot of 'a.b-c' is dropped and the hyphen stays, giving 'ab-c__'.
  expect(prefixSvgIds(svg, 18, 'a.b-c')).toBe(`<svg width="18" height="18" style="display:block" viewBox="0 0 1 1">
<linearGradient id="ab-c__g"/><path fill="url(#ab-c__g)"/><use xlink:href="#ab-c__g"/></svg>`);
});

test('every reference in a logo has a target', () => {
  for (const [id, logo] of Object.entries(CONNECTOR_LOGOS)) {
    const svg = prefixSvgIds(logo, 18, id);
    // Captures the id after '#', which must also occur as a prefixed id attribute.
    for (const [, target] of svg.matchAll(/(?:url\(|href=")#([^)"]+)/g)) expect(svg).toContain(`id="${target}"`);
  }
});
