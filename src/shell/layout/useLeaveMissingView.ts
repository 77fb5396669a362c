import { useEffect } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { useMessagesAvailable } from '../../foundation/account/messagesAvailable';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import { useAppAreaStore } from '../../places/appAreaStore';
import { exitToHome } from '../../workspace/newChatActions';
import { hasDestinationPage } from '../screens';

/** Returns to the start page if this build or this account doesn't have the current area or page. */
export function useLeaveMissingView(): void {
  const hasMessages = useMessagesAvailable();
  const isInMessages = useAppAreaStore((state) => state.area === 'messages');
  useEffect(() => {
    if (isInMessages && !hasMessages) useAppAreaStore.getState().openWorkspace();
  }, [isInMessages, hasMessages]);

  const isMissing = useChatStore(({ chatView, activeProjectId, selectedConversationId, newChatSurface }) =>
    chatView === 'conversation'
      ? // The conversations of a project can be read without the pages for projects, and new ones started from them.
        activeProjectId !== null &&
        selectedConversationId === null &&
        newChatSurface !== 'blank' &&
        !ADVANCED_WORKSPACE_ENABLED
      : !hasDestinationPage(chatView),
  );
  useEffect(() => {
    if (isMissing) exitToHome();
  }, [isMissing]);
}
