import { attachmentKind } from '../../common/attachmentKind';
import { fieldsOf, listOf, textOf } from '../../common/jsonObject';
import { plainName } from '../../common/plainName';
import type { ChatState } from '../chat/chatState';
import { useChatStore } from '../chat/chatStore';
import { mayRead } from '../chat/privateChats';
import { forgetOldAttachedFiles, readAttachedFile } from '../foundation/attachments/attachedFiles';
import { blobToDataUrl } from '../foundation/attachments/dataUrl';
import type { Attachment } from '../foundation/records/attachment';
import type { ComposerBlock } from '../foundation/records/pastedBlock';
import { t } from '../i18n/translate';
import { draftsLoaded, persistDrafts } from '../mirror/persistDrafts';
import { isRemoteConversationApplyActive, isRemoteProjectApplyActive } from '../mirror/remoteApply';
import type { PendingAttachment } from './attachments/pendingAttachment';
import {
  type ComposerDraft,
  changeDraft,
  discardDrafts,
  isEmptyDraft,
  moveDraft,
  prependToDraft,
  useDraftStore,
} from './composerDrafts';
import { isAnonymousPlace, isNewChatPlaceOf, newChatPlace } from './draftPlaces';

/** By then the app has started. */
const TIDY_UP_DELAY_MS = 60_000;

/** The ids of all files in the drafts of the last run, even if they can't be read now. */
const restoredFileIds = new Set<string>();

/** A draft as stored on the disk. The content of its files is stored separately, once they are prepared. */
interface StoredDraft extends Omit<ComposerDraft, 'attachments'> {
  files: (Omit<Attachment, 'url'> | UnusableFile)[];
}

/** A file that wasn't prepared yet, or can't be. */
interface UnusableFile extends Pick<Attachment, 'id' | 'fileName' | 'mimeType'> {
  error: string | null;
}

/** Stores drafts when they change, and deletes them with their conversations, for the life of the window. */
export function startDrafts(): void {
  const persist = persistDrafts('chat', restoreDraft);
  useDraftStore.subscribe((drafts, before) => {
    for (const place of new Set([...Object.keys(before), ...Object.keys(drafts)])) {
      if (drafts[place] !== before[place] && !isAnonymousPlace(place)) persist(place, toStoredDraft(drafts[place]));
    }
  });
  useChatStore.subscribe(followDeletion);
  // Before, all files of drafts would look as if nothing needed them.
  void draftsLoaded.then(() => setTimeout(tidyUp, TIDY_UP_DELAY_MS));
}

function tidyUp(): void {
  void forgetOldAttachedFiles((id) => restoredFileIds.has(id));
}

function toStoredDraft(draft: ComposerDraft | undefined): StoredDraft | null {
  if (!draft || isEmptyDraft(draft)) return null;
  const { attachments, ...written } = draft;
  const files = attachments.map(({ id, file, result, error }) => {
    if (!result) return { id, fileName: plainName(file.name), mimeType: file.type, error };
    const { url: _, ...facts } = result;
    return facts;
  });
  return { ...written, files };
}

/** Waits for all files. A draft without them would be stored, and overwrite the complete one. */
async function restoreDraft(place: string, stored: unknown): Promise<void> {
  const { text, blocks, files, isForOwnServer } = fieldsOf(stored);
  const storedFiles = listOf(files) as StoredDraft['files'];
  for (const { id } of storedFiles) restoredFileIds.add(id);
  const attachments = await Promise.all(storedFiles.map(restoreFile));
  prependToDraft(place, {
    text: textOf(text),
    blocks: listOf(blocks) as ComposerBlock[],
    attachments,
    isForOwnServer: isForOwnServer === true,
  });
}

async function restoreFile(facts: StoredDraft['files'][number]): Promise<PendingAttachment> {
  const { id, fileName, mimeType } = facts;
  const content = await readAttachedFile(id);
  if ('error' in facts || !content) {
    // Still shown, so that the user doesn't send the message without noticing that the file is missing.
    const error = ('error' in facts && facts.error) || t('upload.error.unreadable', { name: fileName });
    return { id, file: new File([], fileName, { type: mimeType }), result: null, error };
  }
  const url = attachmentKind(mimeType) === 'image' ? await blobToDataUrl(content) : URL.createObjectURL(content);
  return { id, file: new File([content], fileName, { type: mimeType }), result: { ...facts, url }, error: null };
}

/**
 * Deletes the drafts of deleted conversations and projects. If another device has deleted the open one, the user may be
 * in the middle of a sentence, so the draft moves to a new chat.
 */
function followDeletion(chat: ChatState, before: ChatState): void {
  const isShorter = (list: 'conversations' | 'projects') => chat[list].length < before[list].length;
  if (!isShorter('conversations') && !isShorter('projects')) return;
  const isIn = ({ conversations, projects }: ChatState, place: string) =>
    conversations.some(({ id }) => id === place) || projects.some(({ id }) => isNewChatPlaceOf(place, id));
  const isGone = (place: string) => isIn(before, place) && !isIn(chat, place);
  const openPlace = before.selectedConversationId ?? newChatPlace(before);
  if ((isRemoteConversationApplyActive() || isRemoteProjectApplyActive()) && isGone(openPlace)) {
    // In the private chat, the message was waiting for a model to be chosen. It still is in the new one.
    const isPrivate = !mayRead(before, before.selectedConversationId, before.currentModel);
    if (isPrivate) changeDraft(openPlace, { isForOwnServer: true });
    moveDraft(openPlace, newChatPlace(useChatStore.getState()));
  }
  discardDrafts(isGone);
}
