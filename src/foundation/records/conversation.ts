export interface Conversation {
  id: string;
  /** "device" conversations never leave the machine. */
  storageScope: 'cloud' | 'device';
  kind: 'chat' | 'work';
  title: string;
  projectId: string | null;
  pinned: boolean;
  starred: boolean;
  archived: boolean;
  defaultModelId: string | null;
  systemPrompt: string | null;
  /** Last write wins: the ISO time of the last write of each synced field. */
  fieldVersions?: Record<string, string>;
  messageCount: number;
  totalInputTokens?: number;
  totalOutputTokens?: number;
  models?: string[];
  /** Never stored or synced, and deleted when the user leaves it. */
  ephemeral?: boolean;
  notebookId?: string | null;
  createdAt: string;
  updatedAt: string;
  lastMessageAt?: string | null;
}
