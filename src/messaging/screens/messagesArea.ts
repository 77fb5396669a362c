// One chunk of the build, because Messages always need all of it.
export { CreateButton } from './CreateButton';
export { MessagesFooter } from './MessagesFooter';
export { MessagesHeader } from './MessagesHeader';
export { MessagesPanel } from './MessagesPanel';
export { MessagesView } from './MessagesView';
export { GroupInfoPanel } from './people/GroupInfoPanel';
