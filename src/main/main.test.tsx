import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';

test('a component renders in the real browser', async () => {
  const screen = await render(<p>Loading…</p>);
  await expect.element(screen.getByText('Loading…')).toBeVisible();
});
