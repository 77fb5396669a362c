import { useEffect } from 'react';
import type { CommunityLocation, CommunitySection } from '../../../places/communityPlace';
import { useCommunityStore } from '../communityStore';
import { openCommunity } from './communityScreen';
import { CommunityDialogs } from './dialogs/CommunityDialogs';
import { DiscussionPage } from './discussion/DiscussionPage';
import { FeedSection } from './FeedSection';
import { InboxSection } from './InboxSection';
import { SpacePage } from './SpacePage';
import { SpacesSection } from './SpacesSection';
import './community.css';

/** The Community in the main column. */
export function CommunityPage() {
  const location = useCommunityStore((state) => state.location);
  useEffect(() => {
    void useCommunityStore.getState().hydrate();
    openCommunity(useCommunityStore.getState().location);
    void loadAllBlockedUsers();
  }, []);
  return (
    <>
      <Place key={keyOf(location)} location={location} />
      <CommunityDialogs />
    </>
  );
}

function Place({ location }: { location: CommunityLocation }) {
  switch (location.kind) {
    case 'section':
      return <Section section={location.section} />;
    case 'space':
      return <SpacePage spaceId={location.space_id} />;
    case 'discussion':
      return <DiscussionPage discussionId={location.discussion_id} />;
  }
}

function Section({ section }: { section: CommunitySection }) {
  if (section === 'spaces') return <SpacesSection />;
  return section === 'inbox' ? <InboxSection /> : <FeedSection scope={section} />;
}

/** Loads the whole list of blocked users. Otherwise posts by those beyond its first page would be shown. */
async function loadAllBlockedUsers(): Promise<void> {
  const { loadBlockedUsers } = useCommunityStore.getState();
  await loadBlockedUsers();
  for (let count = 0; ; ) {
    const { hasMore, items, status } = useCommunityStore.getState().blockedUsers;
    if (!hasMore || status !== 'ready' || items.length === count) return;
    count = items.length;
    await loadBlockedUsers(true);
  }
}

function keyOf(location: CommunityLocation): string {
  if (location.kind === 'section') return location.section;
  return location.kind === 'space' ? location.space_id : location.discussion_id;
}
