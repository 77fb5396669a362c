import { beforeEach, expect, test, vi } from 'vitest';
import { EMAIL, install, startTestCloud } from './installation.testing';

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

type Page = Awaited<ReturnType<Awaited<ReturnType<typeof install>>['open']>>;

/** A new conversation with a question and its finished reply. */
function talk({ chat }: Page, question = 'Which cheese melts?'): string {
  const id = chat.getState().createConversation();
  chat.getState().addUserMessageOnly(question);
  chat.getState().addAssistantMessage('Raclette', 'gpt');
  return id;
}

test('two installations show the same conversations, messages and titles', async () => {
  const cloud = await startTestCloud();
  const laptop = await install(cloud);
  const desk = await install(cloud);

  const a = await laptop.open();
  const id = talk(a);
  await a.sync();
  expect(cloud.account(EMAIL).messages.size).toBe(2);
  expect(a.status()).toBe('synced');
  expect(laptop.repositories.syncLog.getUnsynced(10)).toEqual([]);

  const b = await desk.open();
  expect(b.titles()).toEqual(['Which cheese melts?']);
  expect(await b.texts(id)).toEqual(['Which cheese melts?', 'Raclette']);
  b.chat.getState().renameConversation(id, 'Cheese');
  b.chat.getState().deleteMessage(id, b.chat.getState().messagesMap[id]?.[1]?.id ?? '');
  await b.sync();

  const again = await laptop.open();
  expect(again.titles()).toEqual(['Cheese']);
  expect(await again.texts(id)).toEqual(['Which cheese melts?']);
});
