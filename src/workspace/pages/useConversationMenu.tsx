import { type MouseEvent, useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import type { Conversation } from '../../foundation/records/conversation';
import { PopoverMenu, type PopoverMenuProps } from '../../shell/kit/PopoverMenu';
import { ConversationMenu } from './ConversationMenu';
import { DeleteConversationDialog } from './DeleteConversationDialog';

/** Spread `triggerProps` on the button that opens the conversation's menu, and render `element` beside it. */
export function useConversationMenu(
  conversation: Conversation,
  menuProps: Pick<PopoverMenuProps, 'align' | 'minWidth'> = {},
) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [isDeleting, setIsDeleting] = useState(false);
  const close = () => setAnchor(null);

  const element = (
    <>
      {anchor && (
        <PopoverMenu {...menuProps} anchorEl={anchor} onClose={close}>
          <ConversationMenu
            conversation={conversation}
            onClose={close}
            onRequestDelete={() => {
              close();
              setIsDeleting(true);
            }}
          />
        </PopoverMenu>
      )}
      {isDeleting && (
        <DeleteConversationDialog
          title={conversation.title}
          onCancel={() => setIsDeleting(false)}
          onConfirm={() => {
            setIsDeleting(false);
            useChatStore.getState().deleteConversation(conversation.id);
          }}
        />
      )}
    </>
  );
  return {
    triggerProps: {
      'aria-haspopup': 'menu',
      'aria-expanded': anchor !== null,
      onClick: (event: MouseEvent<HTMLElement>) => setAnchor(anchor ? null : event.currentTarget),
    } as const,
    element,
  };
}
