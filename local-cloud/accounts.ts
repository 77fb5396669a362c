import { createHash, randomBytes, randomUUID, scryptSync, timingSafeEqual } from 'node:crypto';
import type { CommunityData } from './community/communityData';
import type { Connection } from './connectors';
import type { ImData } from './messaging/imData';
import type { Notebook } from './notebooks';
import type { Share } from './shares';
import type { StoredBytes } from './storedBytes';

/** A row as it travels: snake_case columns, as the clients push and pull them. */
export type Row = Record<string, unknown> & { id: string };

interface Profile {
  display_name: string;
  preferred_name: string;
  avatar_url: string | null;
  auth_method: string;
  provider_user_id: string | null;
  locale: string;
  timezone: string | null;
  created_at: string;
}

export interface StoredFile {
  fileName: string;
  mimeType: string;
  bytes: StoredBytes;
  createdAt: string;
  /** How the file library lists it; null when it does not: files of projects, and what the user deleted there. */
  libraryOrigin: 'uploaded' | 'generated' | null;
  width?: number;
  height?: number;
}

export interface Account {
  id: string;
  email: string;
  passwordHash: string;
  profile: Profile;
  /** Session id to the hash of its refresh token. */
  sessions: Map<string, string>;
  /** What changed, in order. A change's version is its position, counted from 1. */
  log: { table: string; id: string }[];
  conversations: Map<string, Row>;
  messages: Map<string, Row>;
  projects: Map<string, Row>;
  settings: Map<string, Row>;
  memories: Map<string, Row>;
  files: Map<string, StoredFile>;
  /** Message id to the ids of the files that were sent or made with it. */
  attachments: Map<string, string[]>;
  projectFiles?: Map<string, Row>;
  notebooks?: Map<string, Notebook>;
  shares?: Map<string, Share>;
  connections?: Map<string, Connection>;
  /** Conversations that the next prompt gives a title. */
  untitled: Set<string>;
  /** Replies that the server finished alone, because the app went away. A push of the same id replaces them. */
  unclaimedReplies: Set<string>;
}

export interface CloudData {
  /** Signs the access tokens; kept, so that a restart still accepts them. */
  tokenSecret: string;
  accounts: Account[];
  im?: ImData;
  community?: CommunityData;
}

export function createCloudData(): CloudData {
  return { tokenSecret: randomBytes(32).toString('hex'), accounts: [] };
}

export function createAccount(email: string, password: string, name: string, locale: string): Account {
  return {
    // Never derived from the address: after a wiped store the same person must not meet the old local profile.
    id: randomUUID(),
    email,
    passwordHash: hashPassword(password),
    profile: {
      display_name: name || (email.split('@')[0] ?? email),
      preferred_name: '',
      avatar_url: null,
      auth_method: 'email',
      provider_user_id: null,
      locale,
      timezone: null,
      created_at: new Date().toISOString(),
    },
    sessions: new Map(),
    log: [],
    conversations: new Map(),
    messages: new Map(),
    projects: new Map(),
    settings: new Map(),
    memories: new Map(),
    attachments: new Map(),
    files: new Map(),
    untitled: new Set(),
    unclaimedReplies: new Set(),
  };
}

export function findAccount(data: CloudData, email: string): Account | undefined {
  return data.accounts.find((account) => account.email === email.trim().toLowerCase());
}

function hashPassword(password: string, salt = randomBytes(16).toString('hex')): string {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`;
}

export function isPasswordOf(account: Account, password: string): boolean {
  const salt = account.passwordHash.split(':')[0];
  return timingSafeEqual(Buffer.from(hashPassword(password, salt)), Buffer.from(account.passwordHash));
}

export function hashToken(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}
