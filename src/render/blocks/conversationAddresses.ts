import { useMemo } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { splitPastedBlocks } from '../../chat/context/pastedBlocks';
import type { ContentBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';
import type { KnownAddresses } from '../markdown/knownAddresses';
import { findUrlEnd } from '../markdown/syntax/bareUrls';

/**
 * Returns which URLs a reply may load automatically: those that the user wrote before it, and those of its sources.
 * URLs in other texts that the model has read don't count. A text with 36 of them, one for each letter and digit, could
 * make the model spell out a secret through the images that it shows.
 */
export function useConversationAddresses(
  conversationId: string,
  messageId: string,
  isSearching = false,
): KnownAddresses {
  // biome-ignore lint/correctness/useExhaustiveDependencies: some sources arrive only at the end of the reply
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
  }, [conversationId, messageId, isSearching]);
}

/** Cache: each record is searched once. While a reply is written, only its newest blocks are new records. */
const addressesByRecord = new WeakMap<object, URL[]>();

function readAddresses(message: Message): URL[] {
  if (message.role === 'user') {
    // Pasted and quoted text was written by others.
    return readOnce(message, () => [splitPastedBlocks(message.content, message.pastedBlocks).visibleText]);
  }
  return message.contentBlocks?.flatMap((block) => readOnce(block, () => sourceAddresses(block))) ?? [];
}

function readOnce(record: object, readTexts: () => string[]): URL[] {
  const known = addressesByRecord.get(record);
  if (known) return known;
  const addresses = readTexts().flatMap(findAddresses);
  addressesByRecord.set(record, addresses);
  return addresses;
}

function sourceAddresses(block: ContentBlock): string[] {
  if (block.type !== 'web_search') return [];
  const pages = block.steps.flatMap((step) => (step.kind === 'search' ? step.sources : []));
  return [...block.sources, ...pages].flatMap(({ url, faviconUrl }) => [url, faviconUrl ?? '']);
}

function findAddresses(text: string): URL[] {
  return Array.from(text.matchAll(/https?:\/\//gi), ({ index }) =>
    URL.parse(text.slice(index, findUrlEnd(text, index))),
  ).filter((address) => address !== null);
}
