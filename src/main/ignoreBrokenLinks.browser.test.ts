import { expect, test } from 'vitest';
import { ignoreBrokenLinks } from './ignoreBrokenLinks';

test('a click on a link with an invalid URL does not leave the page', async () => {
  ignoreBrokenLinks();
  document.body.innerHTML = '<a href="https://example.org:999999/">Broken</a>';
  const ended = new Promise((resolve) => navigation.addEventListener('navigateerror', resolve, { once: true }));
  document.querySelector('a')?.click();
  await ended;
  expect(document.body.textContent).toBe('Broken');
});
