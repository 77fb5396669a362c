import { create } from 'zustand';

export type FeedScope = 'following' | 'discover' | 'saved';
export type SpaceScope = 'joined' | 'discover';
export type CommunitySection = FeedScope | 'spaces' | 'inbox';

export type CommunityLocation =
  | { kind: 'section'; section: CommunitySection }
  | { kind: 'space'; space_id: string }
  | { kind: 'discussion'; discussion_id: string; space_id?: string };

interface CommunityPlace {
  location: CommunityLocation;
  unreadCount: number;
  open(location: CommunityLocation): void;
}

/**
 * The Community's location and unread count, for the frame of the window. The Community updates them once it has
 * loaded.
 */
export const useCommunityPlace = create<CommunityPlace>()((set) => ({
  location: { kind: 'section', section: 'discover' },
  unreadCount: 0,
  open: (location) => set({ location }),
}));
