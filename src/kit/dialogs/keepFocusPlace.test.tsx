import { useState } from 'react';
import { beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PopoverMenu } from '../menus/PopoverMenu';
import { Dialog } from './Dialog';
import { keepFocusPlace } from './keepFocusPlace';

beforeAll(keepFocusPlace);

function Page() {
  const [names, setNames] = useState(['Gmail', 'Notion', 'Slack']);
  const [connected, setConnected] = useState('');
  const [isOpen, setIsOpen] = useState(false);
  const [action, setAction] = useState('Stop all');
  return (
    <main>
      {isOpen ? (
        <div className="page">
          <h1>Notion</h1>
          <button type="button">Disconnect</button>
        </div>
      ) : (
        <div className="page">
          <h1 key="apps">Apps</h1>
          <button key={action} type="button" onClick={() => setAction('Start all')}>
            {action}
          </button>
          {/* Like a row of cards, which is re-created after its first card has been deleted. */}
          <ul key={names[0]}>
            {names.map((name) => (
              <li key={name}>
                <button type="button" className="name" onClick={() => setIsOpen(true)}>
                  {name}
                </button>
                {connected !== name && (
                  <button type="button" className="connect" onClick={() => setConnected(name)}>
                    Connect {name}
                  </button>
                )}
                <button type="button" onClick={() => setNames(names.filter((other) => other !== name))}>
                  Delete {name}
                </button>
              </li>
            ))}
          </ul>
        </div>
      )}
    </main>
  );
}

test.each([
  { pressed: 'Delete Gmail', by: 'Enter', focused: 'Notion' },
  { pressed: 'Delete Notion', by: 'Enter', focused: 'Slack' },
  { pressed: 'Delete Slack', by: 'Enter', focused: 'Notion' },
  { pressed: 'Connect Notion', by: 'Enter', focused: 'Notion' },
  { pressed: 'Stop all', by: 'Enter', focused: 'Start all' },
  { pressed: 'Notion', by: 'Enter', focused: 'main' },
  { pressed: 'Delete Notion', by: 'click', focused: 'main' },
])('after $pressed has disappeared by $by, the focus is on $focused', async ({ pressed, by, focused }) => {
  const { getByRole } = await render(<Page />);
  const button = getByRole('button', { name: pressed, exact: true });
  if (by === 'click') await button.click();
  else {
    (button.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
  }
  const place = focused === 'main' ? getByRole('main') : getByRole('button', { name: focused, exact: true });
  await expect.element(place).toHaveFocus();
});

function ButtonsThatDisappear() {
  const [left, setLeft] = useState(['Gmail', 'Notion', 'Slack']);
  return left.map((name) => (
    <button
      key={name}
      type="button"
      className={name}
      data-initial-focus={name === 'Notion' || undefined}
      onClick={() => setLeft(left.filter((other) => other !== name))}
    >
      {name}
    </button>
  ));
}

test.each([
  { surface: 'menu', Surface: PopoverMenu },
  { surface: 'dialog', Surface: Dialog },
] as const)('in a $surface, the focus moves on if its button disappears', async ({ surface, Surface }) => {
  const { getByRole } = await render(
    <Surface onClose={vi.fn()}>
      <ButtonsThatDisappear />
    </Surface>,
  );
  (getByRole('button', { name: 'Notion' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(getByRole('button', { name: 'Slack' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(getByRole('button', { name: 'Gmail' })).toHaveFocus();
  // After a click, Enter must not press the next one.
  await getByRole('button', { name: 'Gmail' }).click();
  await expect.element(getByRole(surface)).toHaveFocus();
});

let finishSaving: () => void;

function Saving() {
  const [isSaving, setIsSaving] = useState(false);
  finishSaving = () => setIsSaving(false);
  return (
    <Dialog onClose={vi.fn()}>
      <button type="button">Close</button>
      <button type="button" disabled={isSaving} onClick={() => setIsSaving(true)}>
        Save
      </button>
    </Dialog>
  );
}

test.each([
  { keys: '{Enter}', focused: 'Save' },
  { keys: '{Enter}{Tab}', focused: 'Close' },
])(
  'after $keys on a button that is disabled until its action is done, the focus is on $focused',
  async ({ keys, focused }) => {
    const { getByRole } = await render(<Saving />);
    const save = getByRole('button', { name: 'Save' });
    (save.element() as HTMLElement).focus();
    await userEvent.keyboard(keys);
    await expect.element(save).toBeDisabled();
    // A screen reader would read the whole dialog again.
    await expect.element(getByRole('dialog')).not.toHaveFocus();
    finishSaving();
    await expect.element(save).toBeEnabled();
    await expect.element(getByRole('button', { name: focused })).toHaveFocus();
  },
);
