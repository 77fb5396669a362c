/*
 * Checks who may read stored files and what the replies contain. openFiles stores one message with
 * two attachments in a test profile and puts the real handler in front of it, so each read passes
 * the lease check, the lookup and the decoding. Access starts closed, and a test must call
 * authorize first to get content.
 */
import { expect, test } from 'vitest';
import { createTestChannels } from '../createTestChannels.testing';
import { createFileHandler } from './createFileHandler';
import { openTestProfile } from './openTestProfile.testing';

function openFiles() {
  const { service, messages } = openTestProfile();
  const { senderChecks, mainLease, callOf } = createTestChannels();
  const facts = { size_bytes: 3, file_name: 'a' };
  // The id contains a slash on purpose, to test escaping in the URL. The base64 text decodes to
  // 'abc'.
  const picture = { ...facts, id: 'a/b', mime_type: 'image/png', url: 'data:image/png;base64,YWJj' };
  // Percent-encoded instead of base64: the bytes C3 BC are 'ü' in UTF-8.
  const page = { ...facts, id: 'page', mime_type: 'text/html', url: 'data:text/html,%C3%BC' };
  messages.create({ id: 'm', conversation_id: 'c', role: 'user', attachments: [picture, page] });
  const answer = createFileHandler({ senderChecks, mainLease, databaseService: service });
  const authorize = () => mainLease.setAuthorized(mainLease.captureMainLease(1), true);
  return {
    mainLease,
    authorize,
    callOf,
    read: (path: string, sender = callOf('main') as ReturnType<typeof callOf> | null) =>
      answer(new Request(`quorvanel://files/${path}`), sender),
  };
}

test('only the document of the main window gets files, and only while it is authorized', async () => {
  const { mainLease, authorize, callOf, read } = openFiles();
  const statusFor = async (sender: Parameters<typeof read>[1]) => (await read('m/page', sender)).status;
  expect(await statusFor(callOf('main'))).toBe(403);
  authorize();
  expect(await statusFor(callOf('main'))).toBe(200);
  for (const sender of [callOf('quick-ask'), callOf('subFrame'), null]) expect(await statusFor(sender)).toBe(403);
  mainLease.revoke();
  expect(await statusFor(callOf('main'))).toBe(403);
});

test('files are served with their content, and only images with their type', async () => {
  const { authorize, read } = openFiles();
  authorize();
  const contentOf = async (path: string) => {
    const reply = await read(path);
    return [reply.status, reply.headers.get('content-type'), await reply.text()];
  };
  // With a plain slash the path would have three parts, like 'm/page/more' below, which isn't
  // found.
  expect(await contentOf('m/a%2Fb')).toEqual([200, 'image/png', 'abc']);
  expect(await contentOf('m/page')).toEqual([200, 'application/octet-stream', 'ü']);
  // An unknown file, a missing file id, and one part too many.
  for (const path of ['m/gone', 'm', 'm/page/more']) expect((await read(path)).status).toBe(404);
});
