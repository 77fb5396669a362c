import { expect, test, vi } from 'vitest';
import { useCommunityStore } from './community/communityStore';
import { changeReplyDraft } from './community/screens/communityScreen';
import { removedConversationSet } from './imRuntime';
import { useImStore } from './imStore';
import { keepDrafts } from './keepDrafts';
import { changeDraft } from './screens/messagesScreen';

const stored = vi.hoisted(() => new Map<string, unknown>());
vi.mock(import('../mirror/persistDrafts'), () => ({
  persistDrafts: (area: string) => (place: string, draft: object | null) => {
    if (draft) stored.set(`${area} ${place}`, draft);
    else stored.delete(`${area} ${place}`);
  },
}));

test('a draft is stored until it is sent, or until its conversation or discussion is deleted', () => {
  const stop = keepDrafts();
  const conversation = {} as never;
  useImStore.setState({ conversations: { gone: conversation, notLoaded: conversation, open: conversation } });
  useCommunityStore.setState({ bootstrap: {} as never, discussions: { deleted: {} as never } });
  for (const id of ['gone', 'notLoaded', 'open']) changeDraft(id, { text: 'Dear' });
  changeReplyDraft('deleted', { text: 'Well' });
  expect([...stored.keys()]).toEqual(['messages gone', 'messages notLoaded', 'messages open', 'community deleted']);

  changeDraft('open', { text: '' });
  removedConversationSet.apply([], ['gone']);
  useImStore.setState({ conversations: {} });
  useCommunityStore.setState({ discussions: {} });
  expect([...stored.keys()]).toEqual(['messages notLoaded']);
  stop();
});
