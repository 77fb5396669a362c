import { attachmentKind } from '../../common/attachmentKind';
import { fieldsOf, listOf, textOf } from '../../common/jsonObject';
import type { ChatState } from '../chat/chatState';
import { useChatStore } from '../chat/chatStore';
import { forgetOldAttachedFiles, readAttachedFile } from '../foundation/attachments/attachedFiles';
import { blobToDataUrl } from '../foundation/attachments/dataUrl';
import type { Attachment } from '../foundation/records/attachment';
import type { ComposerBlock } from '../foundation/records/pastedBlock';
import { persistDrafts } from '../mirror/persistDrafts';
import { isRemoteConversationApplyActive } from '../mirror/remoteApply';
import type { PendingAttachment } from './attachments/pendingAttachment';
import {
  type ComposerDraft,
  changeDraft,
  discardDrafts,
  isAnonymousPlace,
  newChatPlace,
  prependToDraft,
  readDraft,
  useDraftStore,
} from './composerDrafts';

/** By then the drafts are back, and the start is over. */
const TIDY_UP_DELAY_MS = 60_000;

/** A draft on the disk. The content of its files lies there already, from the moment they were attached. */
interface StoredDraft extends Pick<ComposerDraft, 'text' | 'blocks'> {
  files: Omit<Attachment, 'url'>[];
}

/** For as long as the window is open, drafts are stored as they change, and end with their conversations. */
export function startDrafts(): void {
  const persist = persistDrafts('chat', restoreDraft);
  useDraftStore.subscribe((drafts, before) => {
    for (const place of new Set([...Object.keys(before), ...Object.keys(drafts)])) {
      if (drafts[place] !== before[place] && !isAnonymousPlace(place)) persist(place, toStoredDraft(drafts[place]));
    }
  });
  useChatStore.subscribe(followDeletion);
  setTimeout(tidyUp, TIDY_UP_DELAY_MS);
}

function tidyUp(): void {
  const drafts = Object.values(useDraftStore.getState());
  const wanted = new Set(
    drafts.flatMap(({ attachments }) => attachments.flatMap(({ id, result }) => [id, result?.id])),
  );
  void forgetOldAttachedFiles((id) => wanted.has(id));
}

function toStoredDraft(draft: ComposerDraft | undefined): StoredDraft | null {
  if (!draft || (draft.text === '' && draft.blocks.length === 0 && draft.attachments.length === 0)) return null;
  const files = draft.attachments.flatMap(({ result }) => {
    if (!result) return [];
    const { url: _, ...facts } = result;
    return [facts];
  });
  return { text: draft.text, blocks: draft.blocks, files };
}

function restoreDraft(place: string, stored: unknown): void {
  const { text, blocks, files } = fieldsOf(stored);
  const attachments = (listOf(files) as StoredDraft['files']).map((facts): [PendingAttachment, typeof facts] => {
    const file = new File([], facts.fileName, { type: facts.mimeType });
    return [{ id: facts.id, file, result: null, error: null }, facts];
  });
  prependToDraft(place, {
    text: textOf(text),
    blocks: listOf(blocks) as ComposerBlock[],
    attachments: attachments.map(([pending]) => pending),
  });
  for (const [{ id }, facts] of attachments) void restoreFile(place, id, facts);
}

/** Without its content, a file is taken out of the draft. */
async function restoreFile(place: string, id: string, facts: StoredDraft['files'][number]): Promise<void> {
  const content = await readAttachedFile(facts.id);
  const isImage = attachmentKind(facts.mimeType) === 'image';
  const restored = content && {
    file: new File([content], facts.fileName, { type: facts.mimeType }),
    result: { ...facts, url: isImage ? await blobToDataUrl(content) : URL.createObjectURL(content) },
  };
  const { attachments } = readDraft(place);
  changeDraft(place, {
    attachments: restored
      ? attachments.map((item) => (item.id === id ? { ...item, ...restored } : item))
      : attachments.filter((item) => item.id !== id),
  });
}

/**
 * What was written to a conversation ends with it. When another device deletes the one that is open, the user may be in the
 * middle of a sentence, and finds it in a new chat.
 */
function followDeletion(chat: ChatState, before: ChatState): void {
  if (chat.conversations.length >= before.conversations.length) return;
  const isIn = ({ conversations }: ChatState, place: string) => conversations.some(({ id }) => id === place);
  const isGone = (place: string) => isIn(before, place) && !isIn(chat, place);
  const openId = before.selectedConversationId;
  if (openId && isRemoteConversationApplyActive() && isGone(openId)) {
    const draft = readDraft(openId);
    changeDraft(openId, { text: '', blocks: [], attachments: [] });
    prependToDraft(newChatPlace(useChatStore.getState()), draft);
  }
  discardDrafts(isGone);
}
