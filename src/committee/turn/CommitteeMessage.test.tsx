/*
 * Drives committee turns in a browser with the actual stores, while scripted providers stand in
 * for the models. `ask` sends a question to the panel and waits until each provider has one open
 * stream. The tests then feed events into these streams through `newest` and check what the page
 * shows. Since all tests share the global stores, the hooks set up the catalog before each test
 * and put the initial states back afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { useChatStore } from '../../chat/chatStore';
import { useModelsStore } from '../../chat/models/modelsStore';
import { DONE, installScriptedProvider, SCRIPTED_MODEL, say } from '../../chat/scriptedProvider.testing';
import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { ModelDescriptor } from '../../foundation/records/model';
import { accessibilityFaults } from '../../kit/accessibilityFaults';
import { OPEN_SETTINGS_EVENT } from '../../places/openSettings';
import { useCommitteeStore } from '../committeeStore';
import { CommitteeTurn } from './CommitteeTurn';
import { useCommitteeSessions } from './useCommitteeSessions';

/**
 * One model per provider, so that each answer can be scripted separately. The ids, such as
 * "openai-test", are the ones the votes below refer to.
 */
const PANEL: ModelDescriptor[] = ['openai', 'xai', 'google'].map((provider) => ({
  ...SCRIPTED_MODEL,
  id: `${provider}-test`,
  displayName: `Model of ${provider}`,
  provider,
}));

/**
 * Taken when the module loads, before any test has changed the stores.
 */
const initialChat = useChatStore.getState();
const initialModels = useModelsStore.getState();
let providers: ReturnType<typeof installScriptedProvider>[];
/**
 * A retry or a synthesis opens a further stream at the same provider, so this looks up the last
 * one at each call. Don't keep the result across a retry: it would still be the old stream.
 */
const newest = (index: number) => providers[index]?.streams.at(-1) ?? expect.fail('Nobody was asked');

beforeEach(async () => {
  // Set before each test, because one of them narrows the window to 420 px.
  await page.viewport(1000, 700);
  document.documentElement.dataset.appShell = 'chat';
  useModelsStore.setState({ catalog: PANEL });
  providers = PANEL.map(({ provider }) => installScriptedProvider(provider));
});
afterEach(() => {
  delete document.documentElement.dataset.appShell;
  // `true` replaces the whole state instead of merging, so that entries added by a test disappear
  // too.
  useChatStore.setState(initialChat, true);
  useModelsStore.setState(initialModels, true);
  useCommitteeStore.setState(useCommitteeStore.getInitialState(), true);
});

/** Renders the turns of a conversation like its view. */
function Turns({ conversationId }: { conversationId: string }) {
  useCommitteeSessions(conversationId);
  const messages = useChatStore((state) => state.messagesMap[conversationId]);
  return messages?.map((message) => {
    // Messages without a committee block, such as the user's question, render nothing here.
    const block = findCommitteeBlock(message.contentBlocks);
    return block && <CommitteeTurn key={message.id} message={message} sessionId={block.sessionId} />;
  });
}

async function ask() {
  const conversationId = useChatStore.getState().addUserMessageOnly('Which cheese?');
  // Not awaited, because the streams get their events only later, from the test itself.
  void useCommitteeStore.getState().sendCommitteeMessage('Which cheese?', conversationId, PANEL);
  const screen = await render(
    <main>
      <Turns conversationId={conversationId} />
    </main>,
  );
  // Without this wait, `newest` could fail because a provider hasn't been asked yet.
  await expect.poll(() => providers.every(({ streams }) => streams.length === 1)).toBe(true);
  return { conversationId, screen };
}

// Counting streams shows who was asked for what. The first model answers, then writes the
// synthesis, then retries it, which makes three. The third model fails, retries its answer and
// later writes the new synthesis, which also makes three.
test('each answer can be stopped and retried, and another model can write the synthesis', async () => {
  const { screen } = await ask();
  const column = (index: number) => screen.getByRole('article', { name: PANEL[index]?.displayName });
  newest(0).send(say('Raclette'), DONE);
  newest(1).send(say('Gru'));
  newest(2).send({ type: 'error', message: 'Overloaded', code: 'UNKNOWN' });
  await expect.element(column(1).getByText('Gru')).toBeVisible();
  await expect.element(column(2).getByText('Overloaded')).toBeVisible();
  expect(await accessibilityFaults(screen.container)).toEqual([]);

  await column(1).getByRole('button', { name: 'Stop' }).click();
  await expect.element(column(1).getByText('Stopped')).toBeVisible();
  await expect.element(column(1).getByRole('button', { name: 'Copy' })).toBeVisible();
  await column(2).getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => providers[2]?.streams.length).toBe(2);
  newest(2).send(say('Comté'), DONE);

  // The count of 3 includes the stopped answer: its partial text "Gru" is used along with
  // "Raclette" and "Comté".
  await expect.element(screen.getByText(/^Synthesizing 3 model responses/)).toBeVisible();
  // By now the newest stream of the first model is the synthesis, so this error leaves its
  // finished answer alone.
  newest(0).send({ type: 'error', message: 'Too long', code: 'UNKNOWN' });
  await screen.getByRole('button', { name: 'Retry summary' }).click();
  await expect.poll(() => providers[0]?.streams.length).toBe(3);
  newest(0).send(say('Both melt.'), DONE);
  await expect.element(screen.getByText('Both melt.')).toBeVisible();

  await screen.getByRole('button', { name: 'Synthesized by Model of openai' }).click();
  // Focused instead of clicked, so that both Enter presses below come from the keyboard.
  (screen.getByRole('button', { name: 'Model of google', exact: true }).element() as HTMLElement).focus();
  // The second press must not stop it.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.poll(() => providers[2]?.streams.length).toBe(3);
  newest(2).send(say('Neither does.'), DONE);
  await expect.element(screen.getByRole('button', { name: 'Synthesized by Model of google' })).toBeVisible();
  expect(await accessibilityFaults(screen.container)).toEqual([]);
});

test('in the list, a missing key leads to the settings, and a single liked answer is marked as the best', async () => {
  const { screen } = await ask();
  newest(0).send(say('Raclette'), DONE);
  newest(1).send(say('Gruyère'), DONE);
  newest(2).send({ type: 'error', message: 'Provider "google" is not configured.', code: 'UNKNOWN' });
  await screen.getByRole('button', { name: 'Stop all' }).click();
  await screen.getByRole('button', { name: 'Compare view' }).click();
  const opened = vi.fn();
  // `once` removes the listener after the first event, so it doesn't outlast the test.
  window.addEventListener(OPEN_SETTINGS_EVENT, opened, { once: true });
  await screen.getByRole('button', { name: 'Configure' }).click();
  expect(opened.mock.calls[0]?.[0].detail).toMatchObject({ page: 'models', section: 'google' });

  const { voteResponse, sessions } = useCommitteeStore.getState();
  const [sessionId = ''] = Object.keys(sessions);
  voteResponse(sessionId, 'openai-test', 'up');
  await expect.element(screen.getByText('Best answer')).toBeVisible();
  // With two liked answers there is no single best one, so the mark also vanishes from the first.
  voteResponse(sessionId, 'xai-test', 'up');
  await expect.element(screen.getByText('Best answer')).not.toBeInTheDocument();

  const row = screen.getByRole('button', { name: /^Model of xai/ });
  await row.click();
  await expect.element(screen.getByText('Gruyère')).toBeVisible();
  await screen.getByRole('button', { name: 'Collapse' }).click();
  await expect.element(row).toHaveAttribute('aria-expanded', 'false');
  expect(await accessibilityFaults(screen.container)).toEqual([]);
});

test('if not all answers fit, the wheel scrolls the row to its end, and then the page', async () => {
  await page.viewport(420, 700);
  const { screen } = await ask();
  // Thirty paragraphs make this column taller than its space, while "Short" leaves the other
  // without a scrollbar. The wheel is treated differently over each of them.
  newest(0).send(say('A line.\n\n'.repeat(30)), DONE);
  newest(1).send(say('Short'), DONE);
  const turn = async (text: string) => {
    const target = screen.getByText(text).first().element();
    // `dispatchEvent` returns false if a listener called `preventDefault`, which means that the
    // row took the wheel. That needs `cancelable`, and `bubbles` lets the event reach the listener
    // on the row.
    const isLeftToPage = target.dispatchEvent(new WheelEvent('wheel', { deltaY: 90, bubbles: true, cancelable: true }));
    return isLeftToPage ? 'page' : 'row';
  };
  await expect.element(screen.getByText('Short')).toBeVisible();
  // A long answer scrolls on its own.
  expect(await turn('A line.')).toBe('page');
  expect(await turn('Short')).toBe('row');
  await expect.element(screen.getByRole('button', { name: 'Previous models' })).toBeVisible();
  await screen.getByRole('button', { name: 'Next models' }).click();
  await expect.element(screen.getByRole('button', { name: 'Next models' })).not.toBeInTheDocument();
  // Polled, because the button already disappears within 10 px of the end, while the row takes the
  // wheel until less than 1 px is left. Smooth scrolling may still be under way, too.
  await expect.poll(() => turn('Short')).toBe('page');
});

test('a stored turn is restored when its conversation is shown, and a branch gets its own copy', async () => {
  const { conversationId, screen } = await ask();
  newest(0).send(say('Raclette'));
  await expect.element(screen.getByText('Raclette')).toBeVisible();
  await screen.getByRole('button', { name: 'Stop all' }).click();
  await screen.unmount();
  // Forgets the sessions in memory, so that the turn can only come back from the stored chat
  // message. This merges, so the store keeps its actions.
  useCommitteeStore.setState({ sessions: {}, conversationSessions: {} });

  const reply = useChatStore.getState().messagesMap[conversationId]?.at(-1);
  useChatStore.getState().branchConversation(conversationId, reply?.id ?? '');
  // Branching selects the new conversation, which is how the test learns its id.
  const branchId = useChatStore.getState().selectedConversationId ?? '';
  const again = await render(
    <>
      <Turns conversationId={conversationId} />
      <Turns conversationId={branchId} />
    </>,
  );
  // `nth` counts from zero, so this waits for the second "Raclette": one in the original and one
  // in the branch.
  await expect.element(again.getByText('Raclette').nth(1)).toBeVisible();
  // The keys come in the order of insertion, so the original, rendered first, precedes the branch.
  expect(Object.keys(useCommitteeStore.getState().conversationSessions)).toEqual([conversationId, branchId]);
});

test('the pointer and the keyboard can open the list of participants', async () => {
  const { screen } = await ask();
  const byline = screen.getByRole('button', { name: 'Model Committee · 3 models' });
  await userEvent.keyboard('{Tab}');
  await expect.element(byline).toHaveFocus();
  const card = screen.getByRole('tooltip');
  await expect.element(card).toBeInViewport();
  await expect.element(card).toHaveTextContent(/Model of openai.*Model of xai.*Model of google/);
  // Closes the card that the focus opened, so that the hover below has to open it again.
  await userEvent.keyboard('{Escape}');
  await expect.element(card).not.toBeInTheDocument();
  await byline.hover();
  await expect.element(card).toBeInViewport();
});
