/*
 * Renders a short list of spaces as buttons that open them, under a title the caller gives. It
 * loads nothing and keeps the caller's order.
 */
import type { CommunitySpace } from '../../../foundation/api/communityApi';
import { getLocale } from '../../../i18n/localeStore';
import { openSpace } from './communityScreen';
import './SpaceRows.css';

/**
 * A cap, not a page size: of 12 spaces the first 8 get a row, and a list of 5 is shown whole.
 */
const MOST_ROWS = 8;

interface SpaceRowsProps {
  title: string;
  spaces: readonly CommunitySpace[];
  showsMembers?: boolean;
}

/** The first few spaces, shown beside the page. `SpacesSection` lists all. */
export function SpaceRows({ title, spaces, showsMembers = false }: SpaceRowsProps) {
  // Shortens large member counts in the user's language, so 1234 becomes 1.2K in English.
  const count = new Intl.NumberFormat(getLocale(), { notation: 'compact' });
  return (
    <>
      <h2>{title}</h2>
      {spaces.slice(0, MOST_ROWS).map(({ id, icon, name, member_count: members }) => (
        <button key={id} type="button" className="qv-space-row" title={name} onClick={() => openSpace(id)}>
          <span className="qv-space-icon" aria-hidden>
            {icon}
          </span>
          <span className="qv-truncate" dir="auto">
            {name}
          </span>
          {showsMembers && <small>{count.format(members)}</small>}
        </button>
      ))}
    </>
  );
}
