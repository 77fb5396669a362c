export type MemoryCategory =
  'about_you' | 'work' | 'projects' | 'tools' | 'interests' | 'preferences' | 'relationships' | 'communication';

/** A short fact about the user, learned from a conversation or typed in. */
export interface Memory {
  id: string;
  scopeType: 'global' | 'conversation';
  category: MemoryCategory;
  content: string;
  source: 'auto' | 'manual';
  projectId: string | null;
  conversationId: string | null;
  sourceConversationId: string | null;
  relatedConversationIds: string[];
  conversationCount: number;
  createdAt: string;
  updatedAt: string;
  deletedAt?: string | null;
}
