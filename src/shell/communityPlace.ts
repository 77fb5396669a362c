import { create } from 'zustand';
import type { CommunityLocation } from '../messaging/community/communityState';

interface CommunityPlace {
  location: CommunityLocation;
  unreadCount: number;
  open(location: CommunityLocation): void;
}

/** What the window's frame knows of the Community, which fills this in once it is loaded. */
export const useCommunityPlace = create<CommunityPlace>()((set) => ({
  location: { kind: 'section', section: 'discover' },
  unreadCount: 0,
  open: (location) => set({ location }),
}));
