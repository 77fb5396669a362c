import { useMessagesAvailable } from '../../foundation/account/messagesAvailable';
import { useMessagingServices } from '../useMessagingServices';
import { useMessagesScreen } from './messagesScreen';
import { NewDirectDialog } from './people/NewDirectDialog';
import { NewGroupDialog } from './people/NewGroupDialog';

/** Keeps Messages and the Community up to date, and shows the dialogs that start a conversation. */
export function MessagingDialogs() {
  useMessagingServices();
  const isAvailable = useMessagesAvailable();
  const dialog = useMessagesScreen((state) => state.dialog);
  if (!isAvailable) return null;
  return dialog === 'direct' ? <NewDirectDialog /> : dialog === 'group' ? <NewGroupDialog /> : null;
}
