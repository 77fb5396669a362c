import { createHash, randomBytes, randomUUID, scryptSync, timingSafeEqual } from 'node:crypto';
import { cutText } from '../src/foundation/text/cutText';
import { PERSON_NAME_MAX_CODE_POINTS } from '../src/messaging/wire/timeline';
import { hasAtMost } from '../src/messaging/wire/wireRules';
import type { CloudDatabase } from './storage/cloudDatabase';
import { RecordList } from './storage/recordList';
import { RecordMap } from './storage/recordMap';
import type { RecordTable } from './storage/tables';

/** A row as it travels: snake_case columns, as the clients push and pull them. */
export type Row = Record<string, unknown> & { id: string };

interface Profile {
  display_name: string;
  preferred_name: string;
  auth_method: string;
  provider_user_id: string | null;
  locale: string;
  timezone: string | null;
  created_at: string;
}

export interface StoredFile {
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  createdAt: string;
  /** How the file library lists it; null when it does not: files of projects, and what the user deleted there. */
  libraryOrigin: 'uploaded' | 'generated' | null;
  width?: number;
  height?: number;
}

export interface AccountRecord {
  id: string;
  email: string;
  passwordHash: string;
  profile: Profile;
}

/** Somebody who can sign in, with all that is theirs alone. Each area of the cloud keeps records of its own under it. */
export type Account = ReturnType<typeof openAccount>;

export function openAccount(database: CloudDatabase, record: AccountRecord) {
  const records = <Value>(table: RecordTable) => new RecordMap<Value>(database, table, record.id);
  return {
    ...record,
    records,
    /** Session id to the hash of its refresh token. */
    sessions: records<string>('sessions'),
    /** What changed, in order. A change's version is its position, counted from 1. */
    log: new RecordList<{ table: string; id: string }>(database, 'sync_log', record.id),
    conversations: records<Row>('conversations'),
    messages: records<Row>('messages'),
    projects: records<Row>('projects'),
    settings: records<Row>('settings'),
    memories: records<Row>('memories'),
    files: records<StoredFile>('files'),
    /** The bytes of the files, by file id. */
    contents: database.contents,
    /** Message id to the ids of the files that were sent or made with it. */
    attachments: records<string[]>('attachments'),
    /** Conversations that the next prompt gives a title. */
    untitled: records<true>('untitled_conversations'),
  };
}

const EMAIL_MAX_CHARS = 254; // the longest that mail can reach

export const isEmail = (text: string) => text.includes('@') && text.length <= EMAIL_MAX_CHARS;

/** Others read it too, and by the rules of Messages. */
export const isPersonName = (text: string) => hasAtMost(PERSON_NAME_MAX_CODE_POINTS, text);

export function newAccount(email: string, password: string, name: string, locale: string): AccountRecord {
  return {
    // Never derived from the address: after a wiped store the same person must not meet the old local profile.
    id: randomUUID(),
    email,
    passwordHash: hashPassword(password),
    profile: {
      display_name: name || cutText(email.split('@')[0] ?? email, PERSON_NAME_MAX_CODE_POINTS),
      preferred_name: '',
      auth_method: 'email',
      provider_user_id: null,
      locale,
      timezone: null,
      created_at: new Date().toISOString(),
    },
  };
}

export function isPasswordOf({ passwordHash }: Account, password: string): boolean {
  const salt = passwordHash.split(':')[0];
  return timingSafeEqual(Buffer.from(hashPassword(password, salt)), Buffer.from(passwordHash));
}

function hashPassword(password: string, salt = randomBytes(16).toString('hex')): string {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`;
}

export function hashToken(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}
