/*
 * Runs the hook in a browser with a 50 ms delay instead of the default 500, so the class comes and
 * goes quickly.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useScrollingClass } from './useScrollingClass';

function Example({ withCode }: { withCode: boolean }) {
  const container = useScrollingClass(undefined, 50);
  return (
    <div ref={container} data-testid="container">
      {withCode && (
        <pre style={{ height: 20, overflow: 'auto' }}>
          <span style={{ display: 'block', height: 200 }}>code</span>
        </pre>
      )}
    </div>
  );
}

test('a code block that is added later gets the class while it scrolls, and its container does not', async () => {
  const screen = await render(<Example withCode={false} />);
  // The code block appears only after the hook's effect has run, so the first `querySelectorAll`
  // can't find it and the mutation observer has to.
  await screen.rerender(<Example withCode />);
  const code = screen.container.querySelector('pre') as HTMLElement;
  code.scrollTop = 40;
  await vi.waitFor(() => expect(code.className).toBe('is-scrolling'));
  expect(screen.getByTestId('container').element().className).toBe('');
  await vi.waitFor(() => expect(code.className).toBe(''));
});
