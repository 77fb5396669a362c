import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { FormDialog } from './FormDialog';

function NewGroup({ create, onDone }: { create: (title: string) => Promise<string | null>; onDone: () => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)}>
        New group
      </button>
      {isOpen && <Dialog create={create} onDone={onDone} onClose={() => setIsOpen(false)} />}
    </>
  );
}

function Dialog({
  create,
  ...rest
}: { create: (title: string) => Promise<string | null> } & Record<'onDone' | 'onClose', () => void>) {
  const [title, setTitle] = useState('');
  return (
    <FormDialog title="Group" submitLabel="Create" canSubmit={title !== ''} onSubmit={() => create(title)} {...rest}>
      <input aria-label="Title" value={title} onChange={(event) => setTitle(event.target.value)} />
    </FormDialog>
  );
}

test('the late result of a cancelled dialog does not affect the next, and a failed submit keeps the text', async () => {
  const answers: ((id: string | null) => void)[] = [];
  const create = vi.fn(() => new Promise<string | null>((resolve) => answers.push(resolve)));
  const onDone = vi.fn();
  const { getByRole } = await render(<NewGroup {...{ create, onDone }} />);
  const title = getByRole('textbox', { name: 'Title' });

  await getByRole('button', { name: 'New group' }).click();
  await title.fill('Hikers');
  await userEvent.keyboard('{Enter}{Enter}');
  expect(create).toHaveBeenCalledTimes(1);
  await getByRole('button', { name: 'Cancel' }).click();

  await getByRole('button', { name: 'New group' }).click();
  await title.fill('Readers');
  answers[0]?.('hikers');
  await userEvent.keyboard('{Enter}');
  await expect.element(title).toHaveValue('Readers');

  // The submit failed: the text stays for the next try.
  answers[1]?.(null);
  await expect.element(getByRole('button', { name: 'Create' })).not.toHaveAttribute('aria-busy');
  await expect.element(title).toHaveValue('Readers');
  expect(onDone).not.toHaveBeenCalled();

  await userEvent.keyboard('{Enter}');
  answers[2]?.('readers');
  await expect.element(title).not.toBeInTheDocument();
  expect(onDone.mock.calls).toEqual([['readers']]);
});

test('Escape closes the dialog only while nothing is entered', async () => {
  const { getByRole } = await render(<NewGroup create={vi.fn()} onDone={vi.fn()} />);
  const title = getByRole('textbox', { name: 'Title' });
  await getByRole('button', { name: 'New group' }).click();
  await userEvent.keyboard('{Escape}');
  await expect.element(title).not.toBeInTheDocument();

  await getByRole('button', { name: 'New group' }).click();
  await title.fill('Hikers');
  await userEvent.keyboard('{Escape}');
  await expect.element(title).toHaveValue('Hikers');
});
