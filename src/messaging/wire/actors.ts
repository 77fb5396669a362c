/*
 * Checks the author of a message or the member of a conversation in steps that build on each
 * other: the fields, then the limits for Agents, then, for userActor, that it is a person.
 */
import {
  and,
  boolean,
  closedRecord,
  nonEmptyText,
  nullable,
  oneOf,
  type Rule,
  refuse,
  text,
  type ValueOf,
} from './wireRules';

const fields = closedRecord({
  id: and(nonEmptyText, 'expected at most 64 characters', ({ length }) => length <= 64),
  kind: oneOf(['user', 'agent'], 'expected user or agent'),
  display_name: text,
  handle: nullable(text),
  avatar_url: nullable(text),
  is_you: boolean,
});

/** The author of a message: a person or an Agent. */
export type ImActor = ValueOf<typeof fields>;

export const actor: Rule<ImActor> = (value, path) => {
  const checked = fields(value, path);
  // An Agent needs a null handle and is_you false. For a person both are free, so this rule alone
  // does not tell whether the person is the viewer.
  if (checked.kind === 'agent' && (checked.handle !== null || checked.is_you)) {
    refuse(path, 'Agent actors cannot be the viewer or expose a handle');
  }
  return checked;
};

export const userActor: Rule<ImActor> = (value, path) => {
  const checked = actor(value, path);
  return checked.kind === 'user' ? checked : refuse(`${path}.kind`, 'expected user');
};
