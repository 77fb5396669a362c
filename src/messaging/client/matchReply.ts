import { type Rule, refuse } from '../wire/wireRules';

/** Returns a rule that also checks whether a response is about what was requested. */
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
