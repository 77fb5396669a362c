import { createRandomId } from '../ids';

/** The account's profile as the cloud sends it. */
export interface ServerUserProfile {
  id: string;
  /** Null if the account has no name, which is possible if it comes from another service. */
  display_name: string | null;
  preferred_name?: string | null;
  email: string;
  avatar_url: string | null;
  auth_method?: string | null;
  provider_user_id?: string | null;
  locale?: string | null;
  timezone?: string | null;
  created_at?: string | null;
}

export interface UserProfile {
  id: string;
  name: string;
  preferredName: string;
  email: string;
  avatarUrl: string | null;
  authMethod: string | null;
  providerUserId: string | null;
  locale: string;
  timezone: string;
  createdAt: string | null;
}

export function mapProfileToUser(profile: ServerUserProfile): UserProfile {
  return {
    id: profile.id,
    name: profile.display_name || '',
    preferredName: profile.preferred_name || '',
    email: profile.email,
    avatarUrl: profile.avatar_url,
    authMethod: profile.auth_method || null,
    providerUserId: profile.provider_user_id || null,
    locale: profile.locale || browserLanguage(),
    // A getter, because the browser loads its calendars to find the time zone, which would slow down startup.
    get timezone() {
      return profile.timezone || systemTimeZone();
    },
    createdAt: profile.created_at || null,
  };
}

/** Creates a user who isn't signed in. It is kept only in memory. */
export function createGuestUser(): UserProfile {
  return {
    id: `guest_${createRandomId()}`,
    name: 'Guest',
    preferredName: '',
    email: '',
    avatarUrl: null,
    authMethod: null,
    providerUserId: null,
    locale: browserLanguage(),
    timezone: systemTimeZone(),
    createdAt: null,
  };
}

/** Returns the browser's language without its region, such as "pt" for "pt-BR". */
export function browserLanguage(): string {
  return globalThis.navigator?.language?.split('-')[0] || 'en';
}

function systemTimeZone(): string {
  return Intl.DateTimeFormat().resolvedOptions().timeZone;
}
