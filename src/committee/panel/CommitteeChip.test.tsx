/*
 * Drives the chip and its selector in a browser page by keyboard and mouse, and checks the outcome
 * both on the screen and in the committee store. Each test renders the same small composer and
 * starts from the store's initial state, whose panel has three models. The stores outlive a
 * rendered component, so they are put back after each test.
 */
import { useRef } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { useModelsStore } from '../../chat/models/modelsStore';
import type { ModelDescriptor } from '../../foundation/records/model';
import { accessibilityFaults } from '../../kit/accessibilityFaults';
import { useWritingFocus } from '../../kit/useWritingFocus';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeChip } from './CommitteeChip';

/**
 * Read before a test extends the catalog, so that the original state can be restored.
 */
const initialModels = useModelsStore.getState();
/**
 * Holds the getter rather than its result, so each `committee()` call reads the current state.
 */
const committee = useCommitteeStore.getState;

beforeEach(async () => {
  await page.viewport(900, 800);
  vi.stubGlobal('desktopBridge', { invoke: async () => ({ success: true }) });
});
afterEach(() => {
  // `true` replaces the whole state instead of merging into it, so nothing that a test has set
  // remains.
  useModelsStore.setState(initialModels, true);
  useCommitteeStore.setState(useCommitteeStore.getInitialState(), true);
});

/**
 * Puts a message field and the chip in one container for `useWritingFocus`, which the typing test
 * depends on. In a viewport 800 pixels high, the 700 pixels of padding leave little room below the
 * chip, so the selector must find its place elsewhere to be in view.
 */
function Composer() {
  const container = useRef<HTMLDivElement>(null);
  useWritingFocus(container);
  return (
    <div ref={container} style={{ paddingTop: 700 }}>
      <textarea aria-label="Message" />
      <CommitteeChip />
    </div>
  );
}

async function renderChip() {
  const screen = await render(<Composer />);
  // Matches only the start of the name, because the chip appends a warning to it when the panel is
  // too small.
  return { screen, chip: screen.getByRole('button', { name: /^Model Committee/ }) };
}

test('a panel can be selected, saved as a preset and turned off by keyboard', async () => {
  const { screen, chip } = await renderChip();
  await userEvent.keyboard('{Tab}{Enter}');
  const selector = screen.getByRole('dialog', { name: 'Model Committee' });
  await expect.element(selector).toBeInViewport();
  await expect.element(selector.getByText('3/6')).toBeVisible();
  expect(await accessibilityFaults()).toEqual([]);

  const grok = selector.getByRole('button', { name: 'Grok 4.6' });
  (grok.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(grok).toHaveAttribute('aria-pressed', 'true');
  (selector.getByRole('button', { name: 'Save as preset' }).element() as HTMLElement).focus();
  // The first Enter presses the button, which gives way to a name field that takes the focus. The
  // text goes there, and the second Enter saves it.
  await userEvent.keyboard('{Enter}Contracts{Enter}');
  await expect
    .element(selector.getByRole('button', { name: 'Contracts', exact: true }))
    .toHaveAttribute('aria-pressed', 'true');
  // The saved panel contains Grok and this one doesn't, so its absence shows that applying a
  // preset replaces the selection instead of adding to it.
  await selector.getByRole('button', { name: 'Speed Panel' }).click();
  expect(committee().selectedModelIds).not.toContain('cloud-grok-4.6');
  await selector.getByRole('button', { name: 'Delete preset Contracts' }).click();
  expect(committee().presets.some(({ name }) => name === 'Contracts')).toBe(false);

  // With enough models, Escape only collapses the selector: the mode stays on. The focus has to
  // return to the chip, since the next Enter reopens the selector from there.
  await userEvent.keyboard('{Escape}');
  await expect.element(selector).not.toBeInTheDocument();
  await expect.element(chip).toHaveFocus();
  expect(committee().isCommitteeMode).toBe(true);
  await userEvent.keyboard('{Enter}');
  await selector.getByRole('button', { name: 'Turn off' }).click();
  await expect.element(chip).toHaveAttribute('aria-pressed', 'false');
});

test('Escape first closes the choice of the synthesizer, and turns off a committee of one model', async () => {
  const { screen, chip } = await renderChip();
  await chip.click();
  const selector = screen.getByRole('dialog', { name: 'Model Committee' });
  await selector.getByRole('button', { name: 'Auto' }).click();
  const picker = screen.getByRole('dialog', { name: 'Synthesizer' });
  await userEvent.keyboard('opus');
  await picker.getByRole('button', { name: 'Claude Opus 4.8' }).click();
  // Two buttons in the selector now bear this name: the model's row and the synthesizer button,
  // which shows the chosen model. The last one is the synthesizer button, and pressing it opens
  // the picker again.
  await selector.getByRole('button', { name: 'Claude Opus 4.8', exact: true }).last().click();
  await expect.element(picker).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(picker).not.toBeInTheDocument();
  await expect.element(selector).toBeVisible();

  // One model is below the minimum of two, so the same Escape that collapsed a full panel now
  // turns the mode off.
  committee().setSelectedModels(committee().selectedModelIds.slice(0, 1));
  await expect.element(chip).toHaveAccessibleName('Model Committee: Select at least 2 models');
  await userEvent.keyboard('{Escape}');
  expect(committee().isCommitteeMode).toBe(false);
});

test('a question that is typed while the panel is open goes to the message field', async () => {
  const { screen, chip } = await renderChip();
  const field = screen.getByRole('textbox', { name: 'Message' });
  await chip.click();
  await userEvent.keyboard('What to ');
  await expect.element(field).toHaveValue('What to ');
  await chip.click();
  // The click on a row moves the interaction into the selector; typing must still reach the
  // message field and continue the text already there.
  await screen.getByRole('button', { name: 'Grok 4.6' }).click();
  await userEvent.keyboard('do?');
  await expect.element(field).toHaveValue('What to do?');
  expect(committee().isCommitteeMode).toBe(true);
});

test("one row represents a model in the cloud and on the own key, and a seventh model can't be added", async () => {
  // Copies a model under another id and source, so the catalog lists it twice.
  const twin = (model: ModelDescriptor): ModelDescriptor => ({ ...model, id: `own-${model.id}`, source: 'api-key' });
  const { catalog } = useModelsStore.getState();
  const sol = catalog.find(({ id }) => id === 'cloud-gpt-5.6-sol') ?? expect.fail('No such model');
  const config = { provider: sol.provider, apiKey: 'key', baseUrl: null, isVerified: true };
  useModelsStore.setState({ catalog: [...catalog, twin(sol)], providerConfigs: { [sol.provider]: config } });
  const { screen, chip } = await renderChip();
  await chip.click();
  const selector = screen.getByRole('dialog', { name: 'Model Committee' });
  // The locator has to match a single element, so a second row for the twin would make the next
  // expectation fail.
  const row = selector.getByRole('button', { name: 'GPT-5.6 Sol' });
  await expect.element(row).toHaveAttribute('aria-pressed', 'true');
  await row.click();
  expect(committee().selectedModelIds).not.toContain(sol.id);

  // Removing one of the three default models leaves two, and these four bring the panel to six.
  // The removed model would be the seventh, so its row must be disabled.
  for (const name of ['GPT-5.6 Luna', 'GPT-5.6 Terra', 'Grok 4.6', 'DeepSeek V4 Pro']) {
    await selector.getByRole('button', { name }).click();
  }
  await expect.element(selector.getByText('6/6')).toBeVisible();
  await expect.element(row).toBeDisabled();
});
