import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { jumpToMessage } from '../places/jumpToMessage';
import { NearRows } from './NearRows';

const ROW_PX = 50;
const GUESSED_PX = 30;

function List({ from, to }: { from: number; to: number }) {
  const rows = Array.from({ length: to - from }, (_, index) => `row${from + index}`);
  return (
    <div className="scroller" style={{ height: 300, overflow: 'auto' }}>
      <NearRows rows={rows} keyOf={String} messageIdOf={String} scroller=".scroller" guessedHeight={GUESSED_PX}>
        {(row) => (
          <button type="button" data-message-id={row} style={{ display: 'block', height: ROW_PX }}>
            {row}
          </button>
        )}
      </NearRows>
    </div>
  );
}

test('renders only the rows near the viewport, and those that are focused or jumped to', async () => {
  const screen = await render(<List from={500} to={1500} />);
  const scroller = document.querySelector('.scroller') as HTMLElement;
  const drawn = () => scroller.querySelectorAll('button').length;
  const row = (name: string) => screen.getByRole('button', { name, exact: true });
  await vi.waitFor(() => expect(drawn()).toBeLessThan(150));
  const used = row('row505').element() as HTMLElement;
  used.focus({ preventScroll: true });

  expect(jumpToMessage('row1000')).toBe(true);
  await vi.waitFor(() => expect(row('row1000').element().getBoundingClientRect().top).toBeLessThan(300));
  await vi.waitFor(() => expect(drawn()).toBeLessThan(250));
  expect(document.activeElement).toBe(used);

  // Rendered rows keep their elements when earlier rows are added.
  const before = row('row1000').element();
  await screen.rerender(<List from={463} to={1500} />);
  expect(row('row1000').element()).toBe(before);
});
