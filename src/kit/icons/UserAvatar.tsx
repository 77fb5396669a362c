import './UserAvatar.css';

interface UserAvatarProps {
  name?: string;
  avatarUrl?: string | null;
  /** In px. */
  size: number;
  /** A colour that distinguishes people from each other. Default: the brand colour. */
  tint?: AvatarTint;
  /** Groups are rounded squares, people are circles. */
  shape?: 'group';
}

const TINTS = ['reasoning', 'chat', 'code', 'vision', 'fast', 'image'] as const;
type AvatarTint = (typeof TINTS)[number];

/** Returns a colour derived from the id, so that a person looks the same everywhere. */
export function avatarTint(id: string): AvatarTint {
  let hash = 0;
  for (const character of id) hash = (hash * 31 + (character.codePointAt(0) ?? 0)) >>> 0;
  return TINTS[hash % TINTS.length] ?? 'chat';
}

/**
 * The photo of a person, or the first letter of the name. Hidden from screen readers, because the name is next to it.
 */
export function UserAvatar({ name = '', avatarUrl, size, tint, shape }: UserAvatarProps) {
  const classes = ['qv-avatar', tint && `qv-avatar--${tint}`, shape && `qv-avatar--${shape}`];
  return (
    <span
      className={classes.filter(Boolean).join(' ')}
      aria-hidden
      style={{ width: size, height: size, fontSize: size * 0.46 }}
    >
      {avatarUrl ? <img src={avatarUrl} alt="" /> : ([...name][0]?.toUpperCase() ?? 'U')}
    </span>
  );
}
