import { useChatStore } from '../../chat/chatStore';
import type { Conversation } from '../../foundation/records/conversation';
import { ErrorBoundary } from '../../kit/ErrorBoundary';
import { useAppAreaStore } from '../../places/appAreaStore';
import { ScreenPlaceholder } from '../loadScreen';
import { ScreenFailure } from '../ScreenFailure';
import { DESTINATION_PAGES, hasDestinationPage, NEW_CHAT_PAGES, SCREENS } from '../screens';
import { ConversationSkeleton, PageSkeleton } from './skeletons';

interface MainViewProps {
  conversation: Conversation | null;
  isMobile: boolean;
  /** True while the web build loads the page that its URL names. */
  isRestoring: boolean;
}

/** The page in the main column. If it fails, the rest of the window stays usable. */
export function MainView({ conversation, isMobile, isRestoring }: MainViewProps) {
  const chatView = useChatStore((state) => state.chatView);
  const surface = useChatStore((state) => (state.anonymousMode ? 'anonymous' : state.newChatSurface));
  const messages = useAppAreaStore((state) => (state.area === 'messages' ? SCREENS.messages : undefined));
  const { ConversationView, ConversationIndex, RightRail } = SCREENS;
  const Page = hasDestinationPage(chatView) ? DESTINATION_PAGES[chatView] : NEW_CHAT_PAGES[surface];

  if (isRestoring) return window.location.pathname.startsWith('/c/') ? <ConversationSkeleton /> : <PageSkeleton />;
  return (
    <ErrorBoundary
      context="main view"
      resetKeys={[messages, conversation?.id, chatView, surface]}
      fallback={(_error, retry) => <ScreenFailure onRetry={retry} />}
    >
      {messages ? (
        <ScreenPlaceholder value={<PageSkeleton />}>
          <messages.View onNavigate={() => {}} />
        </ScreenPlaceholder>
      ) : conversation ? (
        <>
          {ConversationIndex && <ConversationIndex />}
          <ScreenPlaceholder value={<ConversationSkeleton />}>
            {ConversationView && <ConversationView />}
          </ScreenPlaceholder>
          {RightRail && <RightRail isMobile={isMobile} />}
        </>
      ) : (
        <ScreenPlaceholder value={<PageSkeleton />}>{Page && <Page />}</ScreenPlaceholder>
      )}
    </ErrorBoundary>
  );
}
