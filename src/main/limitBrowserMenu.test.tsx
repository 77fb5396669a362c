import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { limitBrowserMenu } from './limitBrowserMenu';

test("the browser's menu opens only on links, text fields and selected text", async () => {
  limitBrowserMenu();
  await render(
    <>
      <p>plain</p>
      <p>
        <a href="#there">address</a>
      </p>
      <textarea defaultValue="field" />
      <button type="button">button</button>
      <p id="selected">selected</p>
    </>,
  );
  const selected = document.getElementById('selected') as HTMLElement;
  window.getSelection()?.selectAllChildren(selected);

  const offered: string[] = [];
  // Runs after the listener above. Prevents the real menu, which the test could not close.
  window.addEventListener('contextmenu', (event) => {
    const { textContent } = event.target as HTMLElement;
    if (!event.defaultPrevented) offered.push(textContent);
    event.preventDefault();
  });
  for (const element of document.querySelectorAll('p, a, textarea, button')) {
    await page.elementLocator(element).click({ button: 'right', position: { x: 5, y: 5 } });
    window.getSelection()?.selectAllChildren(selected);
  }
  expect(offered).toEqual(['address', 'address', 'field', 'selected']);
});
