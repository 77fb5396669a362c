/*
 * Keeps the Community's interface state, such as the open dialog and unsent text, in a store
 * separate from the one with the loaded records. It is also the way to move between places: the
 * `open…` helpers all lead to `openCommunity`, which either shows what is loaded and refreshes it
 * or lets the community store load the place. `linkCommunityPlace` connects this to the window's
 * frame, passing the location out and taking requests to open a place in.
 */
import { create } from 'zustand';
import type { CommunityDiscussion, CommunityReply } from '../../../foundation/api/communityApi';
import type { CommunityLocation } from '../../../places/communityPlace';
import { useCommunityPlace } from '../../../places/communityPlace';
import type { CommunityStore } from '../communityState';
import { useCommunityStore } from '../communityStore';

/**
 * Checking `kind` tells TypeScript which type `post` has, so the two must be passed on together.
 */
export type CommunityPost = { kind: 'discussion'; post: CommunityDiscussion } | { kind: 'reply'; post: CommunityReply };

type CommunityDialog =
  | { name: 'publish'; spaceId: string | null }
  | ({ name: 'edit' | 'delete' | 'report' } & CommunityPost)
  | { name: 'blocked' };

interface CommunityScreen {
  /** The dialog over the window, if one is open. */
  dialog: CommunityDialog | null;
  /** Unsent replies, by discussion. */
  drafts: Record<string, { text: string; replyTo: CommunityReply | null }>;
  /**
   * Lives here and not in the dialog, so the text outlasts closing it.
   */
  newDiscussion: { title: string; body: string };
}

export const useCommunityScreen = create<CommunityScreen>()(() => ({
  dialog: null,
  drafts: {},
  newDiscussion: { title: '', body: '' },
}));

export const openCommunityDialog = (dialog: CommunityDialog | null) => useCommunityScreen.setState({ dialog });
export const closeCommunityDialog = () => openCommunityDialog(null);

/** Returns a function that checks whether the dialog that is open now is still open. */
export function watchCommunityDialog(): () => boolean {
  // Remembers the dialog object itself. Opening a dialog sets a new object, so even the same kind
  // of dialog for the same post counts as another one. Call this before a request starts, and the
  // returned function after it.
  const { dialog } = useCommunityScreen.getState();
  return () => useCommunityScreen.getState().dialog === dialog;
}

/**
 * Shared, so that the selector below returns the same reference for a discussion without a draft.
 */
const EMPTY_DRAFT = { text: '', replyTo: null };

export const useReplyDraft = (discussionId: string) =>
  useCommunityScreen(({ drafts }) => drafts[discussionId] ?? EMPTY_DRAFT);

export function changeReplyDraft(discussionId: string, change: Partial<CommunityScreen['drafts'][string]>): void {
  // Later spreads win: the empty draft fills the gaps, the stored draft overrides it, and the
  // change comes last. Changing `text` to 'Hi' on a draft that replies to someone keeps its
  // `replyTo`.
  useCommunityScreen.setState(({ drafts }) => ({
    drafts: { ...drafts, [discussionId]: { ...EMPTY_DRAFT, ...drafts[discussionId], ...change } },
  }));
}

/** Waits a frame, until the composer is rendered. */
export const focusReplyComposer = () =>
  requestAnimationFrame(() => document.querySelector<HTMLElement>('.qv-community .qv-im-composer-text')?.focus());

/** Stale while revalidate: opens a place. What is already loaded is shown while it is being refreshed. */
export function openCommunity(location: CommunityLocation): void {
  const community = useCommunityStore.getState();
  // The location is set directly, without the store's own opening methods, and the refresh isn't
  // awaited, so the loaded page appears at once.
  if (isLoaded(community, location)) {
    useCommunityStore.setState({ location });
    void community.refreshFromRealtime({ action: 'opened' });
  } else if (location.kind === 'section') {
    community.navigate(location.section);
  } else if (location.kind === 'space') {
    community.openSpace(location.space_id);
  } else {
    community.openDiscussion(location.discussion_id, location.space_id);
  }
}

export const openSection = (section: Extract<CommunityLocation, { kind: 'section' }>['section']) =>
  openCommunity({ kind: 'section', section });
export const openSpace = (id: string) => openCommunity({ kind: 'space', space_id: id });
export const openDiscussion = (id: string, spaceId?: string) =>
  openCommunity({ kind: 'discussion', discussion_id: id, space_id: spaceId });

/**
 * A place counts as loaded when its main record and its first list are both there. A page that is
 * loading or has failed doesn't count, which sends `openCommunity` down the loading path.
 */
function isLoaded(community: CommunityStore, location: CommunityLocation): boolean {
  switch (location.kind) {
    case 'space':
      return Boolean(community.spaces[location.space_id]) && hasPage(community.discussionsBySpace[location.space_id]);
    case 'discussion':
      return (
        community.discussionDetails[location.discussion_id] === true &&
        hasPage(community.repliesByDiscussion[location.discussion_id])
      );
    case 'section':
      // The inbox goes through `navigate` on each opening, whatever is loaded.
      if (location.section === 'inbox') return false;
      if (location.section === 'spaces') return hasPage(community.spaceLists.discover);
      return hasPage(community.feeds[location.section]);
  }
}

const hasPage = (page: { status: string } | undefined) => page?.status === 'ready';

/** Shares the open place and the unread count with the window's frame. Returns a function that stops this. */
export function linkCommunityPlace(): () => void {
  const link = ({ location, unreadCount }: CommunityStore) => useCommunityPlace.setState({ location, unreadCount });
  useCommunityPlace.setState({ open: openCommunity });
  // A zustand subscription reports later changes only, so the current values are passed once by
  // hand.
  link(useCommunityStore.getState());
  return useCommunityStore.subscribe(link);
}
