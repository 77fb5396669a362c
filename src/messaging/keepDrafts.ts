import { persistDrafts } from '../mirror/persistDrafts';
import { changeReplyDraft, useCommunityScreen } from './community/screens/communityScreen';
import { changeDraft, useMessagesScreen } from './screens/messagesScreen';

interface Drafts {
  drafts: Record<string, { text: string; replyTo: object | null }>;
}

/** What is written to people is still there after the app has ended. Answers how to stop. */
export function keepDrafts(): () => void {
  const persistPost = persistDrafts('discussion', (_, draft) =>
    useCommunityScreen.setState({ newDiscussion: draft as { title: string; body: string } }),
  );
  const persistMessage = persistDrafts('messages', (id, draft) => changeDraft(id, draft as object));
  const persistReply = persistDrafts('community', (id, draft) => changeReplyDraft(id, draft as object));

  const stops = [
    useMessagesScreen.subscribe((screen, before) => persistChanges(persistMessage, screen, before)),
    useCommunityScreen.subscribe((screen, before) => {
      persistChanges(persistReply, screen, before);
      const { newDiscussion } = screen;
      if (newDiscussion === before.newDiscussion) return;
      persistPost('new', newDiscussion.title || newDiscussion.body ? newDiscussion : null);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function persistChanges(persist: ReturnType<typeof persistDrafts>, { drafts }: Drafts, { drafts: before }: Drafts) {
  for (const [id, draft] of Object.entries(drafts)) {
    if (draft !== before[id]) persist(id, draft.text || draft.replyTo ? draft : null);
  }
}
