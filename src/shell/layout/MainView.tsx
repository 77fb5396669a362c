import { Suspense } from 'react';
import { useChatStore } from '../../chat/chatStore';
import type { Conversation } from '../../foundation/records/conversation';
import { DESTINATION_PAGES, hasDestinationPage, NEW_CHAT_PAGES, SCREENS } from '../screens';
import { ConversationSkeleton, PageSkeleton } from './skeletons';

/** The page in the main column. */
export function MainView({ conversation, isMobile }: { conversation: Conversation | null; isMobile: boolean }) {
  const chatView = useChatStore((state) => state.chatView);
  const surface = useChatStore((state) => (state.anonymousMode ? 'anonymous' : state.newChatSurface));
  const { ConversationView, ConversationIndex, RightRail } = SCREENS;

  if (conversation) {
    return (
      <Suspense fallback={<ConversationSkeleton />}>
        {ConversationIndex && <ConversationIndex />}
        {ConversationView && <ConversationView />}
        {RightRail && <RightRail isMobile={isMobile} />}
      </Suspense>
    );
  }
  const Page = hasDestinationPage(chatView) ? DESTINATION_PAGES[chatView] : NEW_CHAT_PAGES[surface];
  return <Suspense fallback={<PageSkeleton />}>{Page && <Page />}</Suspense>;
}
