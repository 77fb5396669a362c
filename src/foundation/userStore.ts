/*
 * Holds the state of the account in a zustand store: the profile, the sign-in flags and the
 * account's features. It starts as a guest that is not hydrated and has the default features, so
 * early readers find complete values. Changes to the profile merge into the current one and leave
 * the flags alone.
 */
import { create } from 'zustand';
import { type AccountFeatures, DEFAULT_ACCOUNT_FEATURES } from './accountFeatures';
import type { ServerUserProfile, UserProfile } from './userProfile';

/** Dispatched on the window when the host refuses to restart the app into the new account state. */
export const DESKTOP_RELAUNCH_BLOCKED_EVENT = 'quorvanel:desktop-relaunch-blocked';

interface UserState {
  /** Null until `hydrateUser` has settled, and while an account transition runs. */
  currentUser: UserProfile | null;
  isHydrated: boolean;
  isGuest: boolean;
  /**
   * Stored apart from `isGuest`, and neither is derived from the other: code that sets one has to
   * set both.
   */
  isAuthenticated: boolean;
  accountFeatures: AccountFeatures;
  updateProfile(changes: Partial<UserProfile>): void;
  login(profile: ServerUserProfile): Promise<void>;
  logout(): Promise<void>;
  refreshProfile(): Promise<void>;
}

export const useUserStore = create<UserState>()((set, get) => ({
  currentUser: null,
  isHydrated: false,
  isGuest: true,
  isAuthenticated: false,
  accountFeatures: DEFAULT_ACCOUNT_FEATURES,

  updateProfile(changes) {
    // Without a user the changes are dropped, so a partial profile can't become the current user.
    // The spread makes a new object, which lets subscribers notice the change.
    const { currentUser } = get();
    if (currentUser) set({ currentUser: { ...currentUser, ...changes } });
  },

  async login() {
    throw new Error('login is not built yet');
  },

  async logout() {
    throw new Error('logout is not built yet');
  },

  async refreshProfile() {
    throw new Error('refreshProfile is not built yet');
  },
}));

export async function hydrateUser(_options: { deferCloudServices?: boolean } = {}): Promise<void> {
  throw new Error('hydrateUser is not built yet');
}

export function startCloudServices(): void {
  throw new Error('startCloudServices is not built yet');
}

export async function reloadForExternalAuthTransition(): Promise<void> {
  throw new Error('reloadForExternalAuthTransition is not built yet');
}

export function isLocalLogoutTransitionInProgress(): boolean {
  throw new Error('isLocalLogoutTransitionInProgress is not built yet');
}
