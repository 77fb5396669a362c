import { type Rule, refuse } from '../wire/wireRules';

/** Checks that a reply is about what was asked for. */
export function matchReply<Data>(
  parse: (value: unknown) => Data,
  isWanted: (data: Data) => boolean,
  path: string,
  reason = 'must match request path',
): Rule<Data> {
  return (value) => {
    const data = parse(value);
    return isWanted(data) ? data : refuse(path, reason);
  };
}
