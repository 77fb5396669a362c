import { type KeyboardEvent, useId, useState } from 'react';
import { ZibboMascotIcon } from '../../../../chat/models/ZibboMascotIcon';
import { signedInUserId } from '../../../../foundation/account/signedInUserId';
import type { CommunityActor } from '../../../../foundation/api/communityApi';
import { useLocale } from '../../../../i18n/localeStore';
import { avatarTint, UserAvatar } from '../../../../kit/icons/UserAvatar';
import { useCommunityStore } from '../../communityStore';

const MOST_SUGGESTED = 6;
const AI: CommunityActor = { user_id: 'quorvanel', display_name: 'Quorvanel', avatar_url: null };
/** An "@" that begins a word, up to the end of the text. */
const OPEN_MENTION = /(?<=^|\s)@([\p{L}\p{N}_]*)$/u;

/** Suggests people to mention while a word with "@" is being typed. */
export function useMentions(discussionId: string, text: string, onChange: (text: string) => void) {
  const { t } = useLocale();
  const listId = useId();
  const [dismissed, setDismissed] = useState('');
  const [index, setIndex] = useState(0);
  const word = OPEN_MENTION.exec(text)?.[1];
  const isOpen = word !== undefined && dismissed !== text;
  const people = isOpen ? findPeople(discussionId, word) : [];
  const chosen = people[Math.min(index, people.length - 1)];

  function mention({ display_name: name }: CommunityActor) {
    setIndex(0);
    onChange(`${text.replace(OPEN_MENTION, '')}@${name} `);
  }

  /** Returns whether the list has handled the key. */
  function onKeyDown(event: KeyboardEvent): boolean {
    const { selectionEnd, value } = event.target as HTMLTextAreaElement;
    // Further up in the text, the keys move the caret, type and send as usual.
    const isAtMention = selectionEnd === value.length;
    if (!chosen || !isAtMention || event.shiftKey || event.nativeEvent.isComposing) return false;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) setIndex((people.indexOf(chosen) + step + people.length) % people.length);
    else if (event.key === 'Enter' || event.key === 'Tab') mention(chosen);
    else if (event.key === 'Escape') setDismissed(text);
    else return false;
    event.preventDefault();
    return true;
  }

  const optionId = (actor: CommunityActor) => `${listId}-${actor.user_id}`;
  return {
    onKeyDown,
    fieldProps: {
      'aria-autocomplete': 'list',
      'aria-controls': people.length > 0 ? listId : undefined,
      'aria-activedescendant': chosen && optionId(chosen),
    } as const,
    list: chosen && (
      <div role="listbox" id={listId} aria-label={t('community.reply.mention_hint')} className="qv-menu qv-mentions">
        {people.map((actor) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the text field handles the keys
          <div
            key={actor.user_id}
            id={optionId(actor)}
            role="option"
            tabIndex={-1}
            aria-selected={actor === chosen}
            className={actor === chosen ? 'qv-menu-item is-highlighted' : 'qv-menu-item'}
            // Keeps the focus in the text field.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => mention(actor)}
          >
            {actor === AI ? (
              <ZibboMascotIcon size={20} />
            ) : (
              <UserAvatar
                name={actor.display_name}
                avatarUrl={actor.avatar_url}
                size={20}
                tint={avatarTint(actor.user_id)}
              />
            )}
            <span className="qv-menu-item-label">{actor.display_name}</span>
          </div>
        ))}
      </div>
    ),
  };
}

/** Returns the AI first, then the participants of the discussion. */
function findPeople(discussionId: string, word: string): CommunityActor[] {
  const { bootstrap, discussions, repliesByDiscussion } = useCommunityStore.getState();
  const writers = (repliesByDiscussion[discussionId]?.items ?? [])
    .filter(({ actor_type: type }) => type !== 'assistant')
    .map(({ actor }) => actor);
  const author = discussions[discussionId]?.actor;
  const byId = new Map([...(author ? [author] : []), ...writers].map((actor) => [actor.user_id, actor]));
  byId.delete(signedInUserId() ?? '');
  return [...(bootstrap?.capabilities.ai.enabled ? [AI] : []), ...byId.values()]
    .filter(({ display_name: name }) => name.toLowerCase().startsWith(word.toLowerCase()))
    .slice(0, MOST_SUGGESTED);
}
