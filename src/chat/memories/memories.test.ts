/*
 * Tests the path of a memory from a chat turn through the model's answer into the store, and from
 * there to the cloud and back. The real stores are used; the model is replaced by a scripted
 * provider, whose streams a test feeds by hand, and the network by a stubbed fetch. Many tests
 * change something while a request is still pending, such as a setting, the account or the
 * conversation, and then check that the late answer has no effect. The stores are shared by all
 * tests, so whatever beforeEach doesn't reset has to be restored by the test that changed it.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { tokenOf } from '../../foundation/account/accountPeers.testing';
import { apiClient } from '../../foundation/api/apiClient';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import type { Conversation } from '../../foundation/records/conversation';
import { useChatStore } from '../chatStore';
import { recordDeletion } from '../deletions';
import { newMessage } from '../messageRecords';
import { providerRegistry } from '../providers/providerRegistry';
import { DONE, installScriptedProvider, say } from '../scriptedProvider.testing';
import { startChat } from '../startChat';
import { cleanExtractedMemoryContent } from './cleanExtractedMemoryContent';
import { applyRemoteMemoryChange, hydrateGlobalMemoriesFromCloud } from './cloudMemories';
import { extractMemoriesForTurn } from './extractMemoriesForTurn';
import type { CloudMemoryRow } from './memoriesApi';
import { useMemoryStore } from './memoryStore';
import { pushAutoMemoriesToCloud } from './pushAutoMemoriesToCloud';

/**
 * This is the getter itself, not a snapshot. Each call reads the current state, which matters
 * because the store replaces its list on a change rather than modifying it.
 */
const memories = useMemoryStore.getState;
const contents = () => memories().memories.map((it) => it.content);
/**
 * Reads the state of conversation "c", which is the one that learn uses unless a test overrides
 * it.
 */
const extraction = () => memories().extractionStateMap.c;

startChat();
let provider: ReturnType<typeof installScriptedProvider>;

// Empties the memory store and signs out, so that no memory, pause or token leaks into the next
// test. A newly installed provider also means that its streams are counted from 0 in each test.
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  apiClient.clearTokens();
  useMemoryStore.setState({ memories: [], learningPaused: false, extractionStateMap: {} });
  provider = installScriptedProvider('openai');
});

/**
 * Starts an extraction for a single user message and returns its promise. A test usually doesn't
 * await it at once, because the run can't end before the test has sent the model's answer. The
 * changes come last and so override the defaults.
 */
function learn(text: string, changes: Partial<Parameters<typeof extractMemoriesForTurn>[0]> = {}) {
  const registered = providerRegistry.getProvider('openai');
  if (!registered) throw new Error('The provider is not registered');
  return extractMemoriesForTurn({
    provider: registered,
    modelId: 'gpt-test',
    conversationId: 'c',
    conversationTitle: 'Tea',
    projectId: null,
    messages: [newMessage({ id: 'm1', conversationId: 'c', role: 'user', content: text, createdAt: '' })],
    sourceMessageId: 'm1',
    ...changes,
  });
}

/**
 * Wraps a value as the text of a model's answer, which is JSON.
 */
const answer = (value: unknown) => say(JSON.stringify(value));
const item = (content: string, existingId: string | null = null) => ({ existingId, category: 'tools', content });

describe('learning from a turn', () => {
  test('adds new memories, updates known ones and keeps text that the user typed', async () => {
    // The text is typed by the user, so the extraction below may change the memory's category but
    // not its content.
    const typed = memories().addMemory('work', 'I paint', 'manual') ?? '';
    const run = learn('I moved to Vue');
    const stream = provider.streamAbout('User: I moved to Vue');
    expect(JSON.stringify(stream.request.messages)).toContain(`- id=${typed}; category=work; source=manual`);
    // The answer is wrapped in a Markdown code fence and arrives in several pieces, so the JSON
    // has to be found in the joined text.
    stream.send(say('```json\n'));
    // Of the five global items, three are saved. The second repeats the first apart from case,
    // quotes and spaces, and the one about a password is dropped. The made-up id matches nothing,
    // so "i paint" finds the typed memory by its content, and "Paints portraits" finds it by its
    // id.
    stream.send(
      answer({
        global: [
          item('Uses Vue'),
          item('uses  "vue"'),
          item('i paint', 'made-up'),
          item('Paints portraits', typed),
          item('His password is x'),
        ],
        conversation: [item('Migrates the shop')],
      }),
      say('\n```'),
      DONE,
    );
    await run;
    expect(contents().sort()).toEqual(['I paint', 'Migrates the shop', 'Uses Vue']);
    // Two items updated this memory, but both came from conversation "c", which is counted once.
    expect(memories().memories.find((it) => it.id === typed)).toMatchObject({
      category: 'tools',
      conversationCount: 1,
    });
    expect(memories().getConversationMemories('c')).toHaveLength(1);
    // Updates count as saved, too: three global items and one of the conversation make 4, although
    // the store holds just three memories.
    expect(extraction()).toMatchObject({ status: 'idle', savedCount: 4, globalSavedCount: 3, sourceMessageId: 'm1' });
  });

  test('stores nothing if the model fails or returns no JSON', async () => {
    const run = learn('Hi');
    provider.streams[0]?.send(say('I found nothing.'), DONE);
    await run;
    expect(extraction()?.status).toBe('idle');
    // The second run opens a new stream, which is why its answer goes to index 1.
    const failing = learn('Hi');
    provider.streams[1]?.send({ type: 'error', message: 'no', code: 'UNKNOWN' });
    await failing;
    // A failed request also ends as idle, not as an error.
    expect(extraction()?.status).toBe('idle');
    expect(contents()).toEqual([]);
  });

  test.each([
    ['memory is switched off', () => useAppSettingsStore.setState({ memoryEnabled: false })],
    ['the chat is deleted', () => useChatStore.getState().deleteConversation('c')],
  ])('stores nothing if %s during the request', async (_, intervene) => {
    // Puts the conversation into the chat store, so that the second case has a chat to delete.
    useChatStore.setState({ conversations: [{ id: 'c' } as Conversation] });
    const run = learn('Hi');
    // This happens after the request has started and before its answer arrives, so a check at the
    // start alone wouldn't be enough.
    intervene();
    provider.streams[0]?.send(answer({ global: [item('Uses Vue')] }), DONE);
    await run;
    // The settings aren't reset by beforeEach, so later tests would otherwise run with memory
    // switched off.
    useAppSettingsStore.setState({ memoryEnabled: true });
    expect(contents()).toEqual([]);
  });

  test('is aborted by a newer turn, and its result is ignored after a change of account', async () => {
    const first = learn('One');
    const second = learn('Two');
    // Both runs belong to the same conversation, so starting the second one cancels the request of
    // the first.
    expect(provider.streams[0]?.request.signal?.aborted).toBe(true);
    provider.streams[0]?.send(answer({ global: [item('Late news')] }), DONE);
    await first;
    // The end of the aborted run must not mark the conversation as idle while the newer run is
    // still working.
    expect(extraction()?.status).toBe('extracting');
    // The second run was started before this sign-in, so its answer must not end up among the
    // memories of the new account.
    apiClient.setAccessToken(tokenOf('ben'));
    provider.streams[1]?.send(answer({ global: [item('Of Ann')] }), DONE);
    await second;
    expect(contents()).toEqual([]);
  });

  test.each([
    { when: 'learning is paused', prepare: () => memories().setLearningPaused(true) },
    { when: 'memory is off', prepare: () => useAppSettingsStore.setState({ memoryEnabled: false }) },
    { when: 'the model runs in the cloud', prepare: () => ({ modelId: 'cloud-gpt-5.5' }) },
  ])('does not start if $when', async ({ prepare }) => {
    // The first two cases change a store and return nothing, while the third returns an override
    // for learn. That is why undefined is replaced by an empty object.
    const changes = prepare();
    await learn('Hi', changes ?? {});
    useAppSettingsStore.setState({ memoryEnabled: true });
    // No request was made, and the conversation didn't even get an extraction state.
    expect(provider.streams).toEqual([]);
    expect(extraction()).toBeUndefined();
  });
});

// List markers are removed, but a number that belongs to the text stays: "2. Uses" loses its
// number and "30 years old" doesn't. Null means that the text isn't remembered. The last two rows
// test the limit of 160 characters: 159 are kept unchanged, while 161 are cut to 160 and an
// ellipsis.
test.each([
  ['- Uses Vue', 'Uses Vue'],
  ['2. Uses\n  Vue', 'Uses Vue'],
  ['30 years old', '30 years old'],
  ['ok!', null],
  ['My API key is here', null],
  [`token ${'aB3'.repeat(11)}`, null],
  ['x '.repeat(80).trim(), 'x '.repeat(80).trim()],
  ['y'.repeat(161), `${'y'.repeat(160)}…`],
])('%s is remembered as %s', (text, content) => {
  expect(cleanExtractedMemoryContent(text)).toBe(content);
});

test('the upload of memories ends when the user switches the sync off', async () => {
  apiClient.setAccessToken(tokenOf('ann'));
  const ids = ['Plays chess', 'Has a dog'].map((content) => memories().addMemory('interests', content) ?? '');
  // The setting changes while the first of two memories is being sent, so a second call would show
  // that it is not checked again between memories.
  const fetchOnce = vi.fn(async () => {
    useAppSettingsStore.setState({ cloudSyncEnabled: false });
    return Response.json({ success: true, data: { id: 'cloud-1' } });
  });
  vi.stubGlobal('fetch', fetchOnce);
  await pushAutoMemoriesToCloud(ids);
  useAppSettingsStore.setState({ cloudSyncEnabled: true });
  expect(fetchOnce).toHaveBeenCalledOnce();
});

test('a memory is sent once, even if it is learned while others are being sent', async () => {
  apiClient.setAccessToken(tokenOf('ann'));
  const sent: string[] = [];
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    sent.push(JSON.parse(String(body)).content);
    return Response.json({ success: true, data: { id: `cloud-${sent.length}` } });
  });
  // Collects what should be sent. Together with the 60 facts of the loop, that makes 61 texts.
  const learned = ['Uses Vue'];
  const learnMore = (content: string) => pushAutoMemoriesToCloud([memories().addMemory('tools', content) ?? '']);
  const pushes = [learnMore('Uses Vue')];
  // At any moment of the first push.
  for (let moment = 0; moment < 60; moment++) {
    // Lets one step of the pending promises run, so each further push starts at a slightly later
    // point of the first one. This covers the moments at which a push is about to finish and could
    // miss a new memory.
    await Promise.resolve();
    learned.push(`Fact ${moment}`);
    pushes.push(learnMore(`Fact ${moment}`));
  }
  await Promise.all(pushes);
  // Comparing whole lists finds both a memory that was missed and one that was sent twice. They
  // are sorted because the order of sending doesn't matter here.
  expect(sent.sort()).toEqual(learned.sort());
});

describe('memories from the cloud', () => {
  // A valid global row, which the tests below send as it is or with a few changes.
  const row: CloudMemoryRow = {
    id: 'server-1',
    user_id: 'ann',
    conversation_id: null,
    category: 'projects',
    scope: 'global',
    content: 'Uses Vue',
    source: 'auto',
    importance: 1,
    created_at: '2026-01-01T00:00:00.000Z',
    updated_at: '2026-01-01T00:00:00.000Z',
    deleted_at: null,
  };

  // The three texts differ just in their capitals, which shows which record survives: "uses vue"
  // is automatic and gives way to the row's "Uses Vue", while the manual "Uses vue" stays.
  test('replace local automatic ones with the same text, and can be deleted', async () => {
    memories().addMemory('tools', 'uses vue');
    memories().addMemory('tools', 'Uses vue', 'manual');
    await applyRemoteMemoryChange({ row_id: 'server-1', operation: 'INSERT', data: row });
    expect(contents().sort()).toEqual(['Uses Vue', 'Uses vue']);
    // A deletion carries no row, so the memory is found by row_id alone.
    await applyRemoteMemoryChange({ row_id: 'server-1', operation: 'DELETE' });
    expect(contents()).toEqual(['Uses vue']);
  });

  test.each([
    { data: undefined, message: '[memory-sync] UPDATE x is missing its row payload.' },
    { data: { content: 'x' }, message: '[memory-sync] Invalid server row for memory x.' },
  ])('are rejected if they are invalid', async ({ data, message }) => {
    await expect(applyRemoteMemoryChange({ row_id: 'x', operation: 'UPDATE', data })).rejects.toThrow(message);
  });

  test('are ignored if another account signs in during the request', async () => {
    apiClient.setAccessToken(tokenOf('ann'));
    // The callback starts to return false while the response is on its way, so it has to be asked
    // again after the request.
    let isActive = true;
    vi.stubGlobal('fetch', async () => {
      isActive = false;
      return Response.json({ success: true, data: { memories: [row] } });
    });
    await hydrateGlobalMemoriesFromCloud(() => isActive);
    expect(contents()).toEqual([]);
  });

  test('are ignored if their conversation is deleted during the request', async () => {
    apiClient.setAccessToken(tokenOf('ann'));
    vi.stubGlobal('fetch', async () => {
      // The deletion is recorded before the response arrives, so the row refers to a conversation
      // that is already gone.
      recordDeletion('c');
      return Response.json({
        success: true,
        data: { memories: [{ ...row, scope: 'conversation', conversation_id: 'c' }] },
      });
    });
    await hydrateGlobalMemoriesFromCloud();
    expect(contents()).toEqual([]);
  });
});
