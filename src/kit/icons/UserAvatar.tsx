import './UserAvatar.css';

interface UserAvatarProps {
  name?: string;
  avatarUrl?: string | null;
  /** In px. */
  size: number;
  /** One of the colours that tell people apart where there are many; without it the brand's. */
  tint?: AvatarTint;
  /** A group is a rounded square. Without it a person's circle. */
  shape?: 'group';
}

const TINTS = ['reasoning', 'chat', 'code', 'vision', 'fast', 'image'] as const;
type AvatarTint = (typeof TINTS)[number];

/** Follows from the id, so that somebody looks the same everywhere. */
export function avatarTint(id: string): AvatarTint {
  let hash = 0;
  for (const character of id) hash = (hash * 31 + (character.codePointAt(0) ?? 0)) >>> 0;
  return TINTS[hash % TINTS.length] ?? 'chat';
}

/** The picture of a person, or the first letter of the name. It is decoration: the name stands beside it. */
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
