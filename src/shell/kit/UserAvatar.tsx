import './UserAvatar.css';

export interface UserAvatarProps {
  name?: string;
  avatarUrl?: string | null;
  /** In px. */
  size: number;
}

/** The picture of a person, or the first letter of the name. It is decoration: the name stands beside it. */
export function UserAvatar({ name = '', avatarUrl, size }: UserAvatarProps) {
  return (
    <span className="qv-avatar" aria-hidden style={{ width: size, height: size, fontSize: size * 0.46 }}>
      {avatarUrl ? <img src={avatarUrl} alt="" /> : ([...name][0]?.toUpperCase() ?? 'U')}
    </span>
  );
}
