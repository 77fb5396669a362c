/*
 * Shows a person with avatar, name and handle, plus whatever the caller wants at the end. The
 * content is the same in every case; only the element around it depends on whether the row can be
 * clicked.
 */
import type { MouseEventHandler, ReactNode } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { nameOf } from '../../nameOf';
import type { ImActor } from '../../wire/actors';
import { ActorAvatar } from '../ActorAvatar';
import './PersonRow.css';

interface PersonRowProps {
  actor: ImActor;
  isHighlighted?: boolean;
  /** Only for rows that choose a person. */
  isChosen?: boolean;
  /**
   * Its presence makes the row a button. Without it the row is a plain div, and isChosen has no
   * effect.
   */
  onClick?: MouseEventHandler<HTMLButtonElement>;
  /** Shown at the end of the row. */
  children?: ReactNode;
}

export function PersonRow({ actor, isHighlighted, isChosen, onClick, children }: PersonRowProps) {
  const { t } = useLocale();
  const content = (
    <>
      <ActorAvatar actor={actor} size={28} />
      <b className="qv-truncate" dir="auto">
        {actor.is_you ? t('messages.group.you') : nameOf(actor)}
      </b>
      <small className="qv-truncate">{actor.handle ? `@${actor.handle}` : t('messages.group.no_handle')}</small>
      {children || <i />}
    </>
  );
  const className = isHighlighted ? 'qv-person is-highlighted' : 'qv-person';
  // When isChosen is undefined, React omits aria-pressed, so a row that merely reacts to a click
  // isn't announced as a toggle.
  return onClick ? (
    <button type="button" className={className} aria-pressed={isChosen} onClick={onClick}>
      {content}
    </button>
  ) : (
    <div className={className}>{content}</div>
  );
}
