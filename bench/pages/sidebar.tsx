import { createRoot } from 'react-dom/client';
import '../../src/theme/global.css';
import { useChatStore } from '../../src/chat/chatStore';
import type { Conversation } from '../../src/foundation/records/conversation';
import { WorkspaceSidebar } from '../../src/shell/sidebar/WorkspaceSidebar';

const COUNT = 5_000;

const conversations = Array.from(
  { length: COUNT },
  (_, index) =>
    ({
      id: `c${index}`,
      title: `Conversation ${index} with a title that does not fit into its row`,
      kind: 'chat',
      pinned: index % 500 === 0,
      updatedAt: new Date(Date.UTC(2026, 0, 1) - index * 60_000).toISOString(),
    }) as Conversation,
);

// Simulates the desktop app, where the sidebar has all conversations.
Object.assign(window, { desktopBridge: {} });

const container = document.createElement('div');
container.style.cssText = 'width: 270px; height: 100vh';
document.body.append(container);
const root = createRoot(container);

const nextFrame = () => new Promise(requestAnimationFrame);

/** Shows the list. Resolves to the time until its first frame, in ms. */
async function openSidebar(): Promise<number> {
  const start = performance.now();
  useChatStore.setState({ conversations });
  const noop = () => {};
  const history = { canNavigateBack: false, canNavigateForward: false, navigateBack: noop, navigateForward: noop };
  root.render(<WorkspaceSidebar onCollapse={noop} onNavigate={noop} history={history} />);
  await nextFrame();
  await nextFrame();
  return performance.now() - start;
}

/** Replaces the whole list, as a new title, the end of a reply or a synced change does. */
function changeOneConversation(round: number): void {
  useChatStore.setState((state) => ({
    conversations: state.conversations.map((it, index) =>
      index === round ? { ...it, title: `Changed ${round}` } : it,
    ),
  }));
}

Object.assign(window, { openSidebar, changeOneConversation });
