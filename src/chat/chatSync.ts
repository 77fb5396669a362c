import type { SyncLogInput } from '../../desktop-host/bridges/bridgeTypes';

export interface TitleCatchUp {
  conversationId: string;
  /** Neither this title nor the pending ones are the server's own. */
  placeholderTitle: string;
  pendingTitles: string[];
  isActive(): boolean;
  onResolved(title: string): void;
  onTimeout(): void;
}

/** What the chat needs of the cloud sync, which is built on the chat and therefore hands it in. */
export interface ChatSync {
  /** Asks the server for the title that it makes of a new conversation. */
  scheduleWebTitleCatchUp(catchUp: TitleCatchUp): void;
  /** Pulls from the server a few times, until the test holds. */
  scheduleServerTitleCatchUp(isDone: () => boolean): void;
  /** Null for a message that the cloud doesn't know. */
  buildMessageDeleteSyncLogEntry(conversationId: string, messageId: string): SyncLogInput | null;
  triggerMessageCloudPush(): void;
}

/** Without sync, titles stay placeholders and deletions stay on this machine. */
const WITHOUT_SYNC: ChatSync = {
  scheduleWebTitleCatchUp: ({ onTimeout }) => onTimeout(),
  scheduleServerTitleCatchUp: () => {},
  buildMessageDeleteSyncLogEntry: () => null,
  triggerMessageCloudPush: () => {},
};

let installed = WITHOUT_SYNC;

export function installChatSync(sync: ChatSync): void {
  installed = sync;
}

export function chatSync(): ChatSync {
  return installed;
}
