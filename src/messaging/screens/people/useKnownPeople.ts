import { useMemo } from 'react';
import { useImStore } from '../../imStore';
import type { ImActor } from '../../wire/actors';

/** Returns the people with whom the user already has a conversation, filtered by name or handle. */
export function useKnownPeople(query: string): ImActor[] {
  const conversations = useImStore((state) => state.conversations);
  return useMemo(() => {
    const wanted = query.trim().replace(/^@/, '').toLocaleLowerCase();
    return Object.values(conversations)
      .flatMap((conversation) => (conversation.kind === 'direct' ? conversation.peer : []))
      .filter(
        ({ kind, handle, display_name: name }) =>
          kind === 'user' && handle !== null && `${name}\0${handle}`.toLocaleLowerCase().includes(wanted),
      )
      .sort((a, b) => a.display_name.localeCompare(b.display_name));
  }, [conversations, query]);
}
