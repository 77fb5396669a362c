import { isJsonObject } from '../../../common/jsonObject';
import { ImWireProtocolError, type Rule } from '../wire/wireRules';

/** The lists of a response whose records don't depend on each other, with the rule for each record. */
interface Lists {
  [field: string]: Rule<unknown> | Lists;
}

/**
 * Quarantine: leaves invalid records out of a page, so that the others can still be used. Throws if the page is invalid
 * even without them.
 */
export function leaveOutUnreadable<Page>(parse: (value: unknown) => Page, lists: Lists): (value: unknown) => Page {
  return (value) => {
    try {
      return parse(value);
    } catch (fault) {
      if (!(fault instanceof ImWireProtocolError)) throw fault;
      try {
        const page = parse(withoutUnreadable(value, lists));
        console.warn(`[im] A record can't be read and was left out: ${fault.message}`);
        return page;
      } catch {
        throw fault;
      }
    }
  };
}

function withoutUnreadable(value: unknown, lists: Lists): unknown {
  if (!isJsonObject(value)) return value;
  const changed = Object.entries(lists).map(([field, inner]) => {
    const held = value[field];
    if (typeof inner !== 'function') return [field, withoutUnreadable(held, inner)];
    return [field, Array.isArray(held) ? held.filter((record) => isReadable(record, inner)) : held];
  });
  return { ...value, ...Object.fromEntries(changed) };
}

function isReadable(record: unknown, rule: Rule<unknown>): boolean {
  try {
    rule(record, '');
    return true;
  } catch {
    return false;
  }
}
