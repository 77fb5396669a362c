/*
 * Shows a long conversation in the app's own view and streams a reply at its end, through
 * functions on `window` that a script can call. The messages go straight into the chat store, and
 * the view is rendered from there. `openConversation` has to run first, because it creates the
 * conversation whose id the other steps write to. `startReply` then appends one message and
 * replaces it at every tick of a timer until the whole answer is there.
 */
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import type { ActiveStream } from '../../src/chat/chatState';
import { useChatStore } from '../../src/chat/chatStore';
import { newMessage } from '../../src/chat/messageRecords';
import type { ContentBlock } from '../../src/foundation/records/contentBlock';
import type { Message } from '../../src/foundation/records/message';
import { ConversationView } from '../../src/workspace/conversation/ConversationView';
import { sampleReply } from './markdownSamples';
import '../../src/theme/global.css';

const MESSAGE_COUNT = 500;
/** How often the chat updates a streaming reply. */
const UPDATE_MS = 33;
/**
 * Characters added per update. At 24 every 33 ms, the 40,000 characters take 1,667 updates, or
 * about 55 seconds.
 */
const PIECE = 24;

/**
 * Made when the page loads, so that writing the text costs nothing while the reply streams.
 */
const answer = sampleReply(40_000);
let conversationId = '';

/** Shows a conversation of 500 messages. Returns the time until its first frame, in ms. */
export function openConversation(): number {
  document.documentElement.dataset.appShell = 'chat';
  conversationId = useChatStore.getState().createConversation();
  // Questions and replies alternate, 250 of each. The replies have seven lengths from 1,500 to
  // 3,900 characters: index 7 gives 1,500 and index 13 gives 3,900.
  const messages = Array.from({ length: MESSAGE_COUNT }, (_, index) =>
    index % 2 === 0
      ? message({ role: 'user', content: `Question ${index}: what does this mean for the next step?` })
      : message({ content: sampleReply(1500 + (index % 7) * 400) }),
  );
  // The store is filled before the clock starts, so the measured time holds the rendering but not
  // the making of the messages.
  showMessages(() => messages);
  const start = performance.now();
  // Without `flushSync`, `render` would only schedule the work, and the clock would stop before
  // anything is in the page.
  flushSync(() => createRoot(document.body).render(<ConversationView />));
  // Asking for a position forces the browser to compute styles and layout now, so they count too.
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

/** Streams a reply of 40 KB at the end of the conversation. */
export function startReply(): void {
  const thoughts: ContentBlock = { type: 'thinking', blockId: 'a', text: 'Hm.', isStreaming: false, durationMs: 900 };
  const reply = message({ status: 'streaming' });
  // The entry for a running stream is an abort controller that also carries the id of the message
  // it fills.
  const stream = Object.assign(new AbortController(), { assistantMessageId: reply.id }) as ActiveStream;
  useChatStore.setState({ streamingMap: { [conversationId]: stream } });
  showMessages((messages) => [...messages, reply]);

  let length = 0;
  const timer = setInterval(() => {
    length += PIECE;
    const text = answer.slice(0, length);
    const contentBlocks: ContentBlock[] = [thoughts, { type: 'text', blockId: 'b', text, isStreaming: true }];
    // Swaps the last message for a new object and keeps the others as they are. This relies on the
    // reply staying at the end of the list.
    showMessages((messages) => [...messages.slice(0, -1), { ...reply, content: text, contentBlocks }]);
    // The last step passes the end, at 40,008, but `slice` stops at the last character, so the
    // text is complete before the timer ends.
    if (length >= answer.length) clearInterval(timer);
  }, UPDATE_MS);
}

/**
 * `facts` comes last and so overrides the defaults. Call this only once `conversationId` is set,
 * because it is read at the time of the call.
 */
function message(facts: Partial<Message>): Message {
  return newMessage({
    conversationId,
    role: 'assistant',
    content: '',
    modelId: 'cloud-gpt-5.6-luna',
    createdAt: '2026-03-01T09:41:00.000Z',
    ...facts,
  });
}

function showMessages(change: (messages: Message[]) => Message[]): void {
  // Builds a new map with a new list for this conversation. Others keep their lists, and a
  // conversation without an entry starts from an empty one.
  useChatStore.setState(({ messagesMap }) => ({
    messagesMap: { ...messagesMap, [conversationId]: change(messagesMap[conversationId] ?? []) },
  }));
}

/** Returns whether the messages above the visible ones are rendered. They follow after the first frame. */
export function isConversationReady(): boolean {
  // Takes the topmost rendered message, or `undefined` if there is none yet. It lies more than
  // 5,000 pixels above the window only when much of the earlier conversation is rendered too.
  const [first] = document.querySelectorAll('.qv-conversation-message');
  return first !== undefined && first.getBoundingClientRect().top < -5_000;
}

Object.assign(window, { openConversation, isConversationReady, startReply });
