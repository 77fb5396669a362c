import type { SyncLogInput } from '../../common/bridge/bridgeTypes';
import type { ServerConversationRow } from '../foundation/api/conversationsApi';
import type { Conversation } from '../foundation/records/conversation';
import type { Project } from '../foundation/records/project';

export interface TitleCatchUp {
  conversationId: string;
  /** Neither this title nor the pending ones are the server's own. */
  placeholderTitle: string;
  pendingTitles: string[];
  isActive(): boolean;
  onResolved(title: string): void;
  onTimeout(): void;
}

/** Dependency inversion: what the chat needs of folders that are built on it. They hand it in when they start. */
interface ChatServices {
  /** Brings a conversation's stored messages into the store. */
  loadMessages(conversationId: string): Promise<void>;
  /** Also true while only a large file is missing. */
  isLoadingMessages(conversationId: string): boolean;
  /** Whether the user is in another area of the app, which shows no chat at all. */
  isChatAway(): boolean;
  /** Sends what the user changed to the cloud; null after a deletion. The desktop's database finds it by itself. */
  sendConversationEdit(before: Conversation, after: Conversation | null): void;
  sendNewProject(project: Project): Promise<void>;
  /** Asks the server for the title that it makes of a new conversation. */
  scheduleWebTitleCatchUp(catchUp: TitleCatchUp): void;
  /** Pulls from the server a few times, until the test holds. */
  scheduleServerTitleCatchUp(isDone: () => boolean): void;
  /** Null for a message that the cloud doesn't know. */
  buildMessageDeleteSyncLogEntry(conversationId: string, messageId: string): SyncLogInput | null;
  triggerMessageCloudPush(): void;
  /** Says whether the user has kept an answer by stopping the cloud's next one, or wants another one after all. */
  noteKeptReply(messageId: string, isKept: boolean): void;
  /** Whether another device has given the conversation its title or project, and this one doesn't know yet. */
  isChangedElsewhere(conversation: ServerConversationRow, field: 'title' | 'project_id'): boolean;
  /** Empty for a file without readable text. */
  extractProjectFileText(file: File): Promise<string>;
}

/** Without them the store holds all there is, titles stay placeholders and deletions stay on this machine. */
let services: ChatServices = {
  loadMessages: async () => {},
  isLoadingMessages: () => false,
  isChatAway: () => false,
  sendConversationEdit: () => {},
  sendNewProject: async () => {},
  scheduleWebTitleCatchUp: ({ onTimeout }) => onTimeout(),
  scheduleServerTitleCatchUp: () => {},
  buildMessageDeleteSyncLogEntry: () => null,
  triggerMessageCloudPush: () => {},
  noteKeptReply: () => {},
  isChangedElsewhere: () => false,
  extractProjectFileText: async () => '',
};

export function provideChatServices(provided: Partial<ChatServices>): void {
  services = { ...services, ...provided };
}

export function chatServices(): ChatServices {
  return services;
}
