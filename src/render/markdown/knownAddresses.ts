import { createContext } from 'react';

/**
 * What a text may load by itself. A model can be talked into writing the address of a picture that holds the whole chat,
 * and loading it would hand that over: only addresses that the model did not make up are safe.
 */
export interface KnownAddresses {
  has(url: string): boolean;
  /** With its port, as URLs name it. */
  hasHost(host: string): boolean;
}

export const NOTHING_KNOWN: KnownAddresses = { has: () => false, hasHost: () => false };

/** Whoever shows the text of a model says here which addresses came to it from elsewhere. */
export const KnownAddressesContext = createContext(NOTHING_KNOWN);
