import { useMemo } from 'react';
import { useChatStore } from '../../chat/chatStore';
import type { ContentBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';
import { findUrlEnd } from '../markdown/bareUrls';
import type { KnownAddresses } from '../markdown/knownAddresses';

/** The addresses that came to the model up to a reply: from the user, from the pages it found and from its tools. */
export function useConversationAddresses(conversationId: string, messageId: string): KnownAddresses {
  return useMemo(() => {
    const isKnown = (matches: (address: URL) => boolean) => {
      for (const message of useChatStore.getState().messagesMap[conversationId] ?? []) {
        if (readAddresses(message).some(matches)) return true;
        if (message.id === messageId) return false;
      }
      return false;
    };
    return {
      has(url) {
        const href = URL.parse(url)?.href;
        return isKnown((address) => address.href === href);
      },
      hasHost: (host) => isKnown((address) => address.host === host),
    };
  }, [conversationId, messageId]);
}

/** Each record is read once. While a reply is written, only its newest blocks are new. */
const addressesByRecord = new WeakMap<object, URL[]>();

function readAddresses(message: Message): URL[] {
  if (message.role === 'user') return readOnce(message, () => [message.content]);
  return message.contentBlocks?.flatMap((block) => readOnce(block, () => textsFromElsewhere(block))) ?? [];
}

function readOnce(record: object, readTexts: () => string[]): URL[] {
  const known = addressesByRecord.get(record);
  if (known) return known;
  const addresses = readTexts().flatMap(findAddresses);
  addressesByRecord.set(record, addresses);
  return addresses;
}

/** What the model wrote itself does not count. */
function textsFromElsewhere(block: ContentBlock): string[] {
  if (block.type === 'tool_result') return [block.output];
  if (block.type !== 'web_search') return [];
  const pages = block.steps.flatMap((step) => (step.kind === 'search' ? step.sources : []));
  return [...block.sources, ...pages].flatMap(({ url, faviconUrl, snippet }) => [url, faviconUrl ?? '', snippet ?? '']);
}

function findAddresses(text: string): URL[] {
  // Tools answer in JSON, which may write slashes with a backslash.
  const plain = text.replaceAll('\\/', '/');
  return Array.from(plain.matchAll(/https?:\/\//gi), ({ index }) =>
    URL.parse(plain.slice(index, findUrlEnd(plain, index))),
  ).filter((address) => address !== null);
}
