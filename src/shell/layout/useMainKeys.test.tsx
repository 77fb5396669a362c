import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { keepFocusPlace } from '../../kit/dialogs/keepFocusPlace';
import { useMainKeys } from './useMainKeys';

function Page() {
  useMainKeys();
  const [isRunning, setIsRunning] = useState(true);
  return (
    <main>
      <div style={{ height: 100, overflow: 'auto' }}>
        {isRunning && (
          <button type="button" onClick={() => setIsRunning(false)}>
            Stop all
          </button>
        )}
        <div style={{ height: 500 }} />
      </div>
    </main>
  );
}

test('after a click on a button that disappears, the keys for scrolling work', async () => {
  keepFocusPlace();
  const { getByRole } = await render(<Page />);
  await getByRole('button', { name: 'Stop all' }).click();
  await expect.element(getByRole('main')).toHaveFocus();
  await userEvent.keyboard('{PageDown}');
  await expect.poll(() => getByRole('main').element().firstElementChild?.scrollTop).toBeGreaterThan(0);
});
