/*
 * Describes the stored forms of a Group change and checks unknown values against them. The parser
 * tests the identity fields that the kinds share, then a second check branches on `kind`; both
 * must pass. A match is returned as the same object, not a copy, so extra fields stay on it, and a
 * mismatch gives null.
 */
import { isJsonObject } from '../../../common/jsonObject';
import { isImSequence } from '../wire/imSequences';

const MAX_MEMBERS = 255;

interface Stored {
  id: string;
  scope: string;
  idempotencyKey: string;
  createdAt: string;
}

type ImGroupMemberRole = 'member' | 'admin';

/**
 * `memberActorRefs`: the people found for the handles. Stored once and never changed, so that a retry invites the same
 * people.
 */
export interface ImGroupCreateCommand extends Stored {
  kind: 'create';
  title: string;
  memberHandles: string[];
  memberActorRefs?: string[];
}

export interface ImGroupAddCommand extends Stored {
  kind: 'member.add';
  conversationId: string;
  handle: string;
  role: ImGroupMemberRole;
  actorRef?: string;
}

export interface ImGroupRoleCommand extends Stored {
  kind: 'member.role';
  conversationId: string;
  actorId: string;
  role: ImGroupMemberRole;
  baseRevision: string;
}

export interface ImGroupRemoveCommand extends Stored {
  kind: 'member.remove';
  conversationId: string;
  actorId: string;
  baseRevision: string;
}

/** A change to a Group that the user wants. Stored until the cloud has carried it out or refused it. */
export type ImGroupCommand = ImGroupCreateCommand | ImGroupAddCommand | ImGroupRoleCommand | ImGroupRemoveCommand;

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';
/**
 * `every` is true for an empty array, so an empty list passes here. The size check for `create` is
 * what rejects it.
 */
const areTexts = (value: unknown): value is string[] => Array.isArray(value) && value.every(isText);
const isRole = (value: unknown) => value === 'member' || value === 'admin';
const isRevision = (value: unknown) => typeof value === 'string' && isImSequence(value);

export function parseImGroupCommand(value: unknown): ImGroupCommand | null {
  if (!isJsonObject(value) || ![value.id, value.scope, value.idempotencyKey, value.createdAt].every(isText))
    return null;
  return hasFieldsOfItsKind(value) ? (value as unknown as ImGroupCommand) : null;
}

function hasFieldsOfItsKind(value: Record<string, unknown>): boolean {
  const { kind, title, memberHandles, memberActorRefs, conversationId, handle, role, actorRef } = value;
  if (kind === 'create') {
    if (!isText(title) || !areTexts(memberHandles)) return false;
    const isSized = memberHandles.length >= 1 && memberHandles.length <= MAX_MEMBERS;
    // Three handles need exactly three refs, none of them empty. This is also false when the refs
    // are absent, so the return below accepts `undefined` separately.
    const hasRefs = areTexts(memberActorRefs) && memberActorRefs.length === memberHandles.length;
    return isSized && (memberActorRefs === undefined || hasRefs);
  }
  if (!isText(conversationId)) return false;
  if (kind === 'member.add') return isText(handle) && isRole(role) && (actorRef === undefined || isText(actorRef));
  // Unknown kinds end here, which leaves two for the last line. Only `member.role` needs a valid
  // role there; a removal passes without one.
  if (kind !== 'member.role' && kind !== 'member.remove') return false;
  return isText(value.actorId) && isRevision(value.baseRevision) && (kind === 'member.remove' || isRole(role));
}
