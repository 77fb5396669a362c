import { expect, test } from 'vitest';
import { ignoreBrokenLinks } from './ignoreBrokenLinks';

test('a link that leads nowhere leaves the page as it is', async () => {
  ignoreBrokenLinks();
  document.body.innerHTML = '<a href="https://example.org:999999/">Broken</a>';
  const ended = new Promise((resolve) => navigation.addEventListener('navigateerror', resolve, { once: true }));
  document.querySelector('a')?.click();
  await ended;
  expect(document.body.textContent).toBe('Broken');
});
