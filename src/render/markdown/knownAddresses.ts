import { createContext } from 'react';

/**
 * Decides which URLs a text may load automatically. A model can be talked into writing an image URL that contains the
 * whole chat, and loading the image would reveal it. Only URLs that the model didn't make up are safe.
 */
export interface KnownAddresses {
  has(url: string): boolean;
  /** `host` includes the port, like `URL.host`. */
  hasHost(host: string): boolean;
}

export const NOTHING_KNOWN: KnownAddresses = { has: () => false, hasHost: () => false };

/** Provide this around the text of a model, with the URLs that the model got from elsewhere. */
export const KnownAddressesContext = createContext(NOTHING_KNOWN);
