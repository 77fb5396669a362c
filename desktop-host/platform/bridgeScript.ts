import type { BridgeLink } from './platform';

/**
 * Makes the source of a bridge script from a function. The function runs in the page, so it can use nothing from
 * around it: what it needs comes in `data`, which must be plain JSON.
 */
export function bridgeScript<Data>(install: (link: BridgeLink, data: Data) => void, data: Data): string {
  return `(link) => (${install.toString()})(link, ${JSON.stringify(data)})`;
}
