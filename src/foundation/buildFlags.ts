/// <reference types="vite/client" />
import type { AccountFeatures } from './accountFeatures';

export const MESSAGING_ENABLED: boolean = import.meta.env.MESSAGING_ENABLED === 'true';

// These areas are written but not released. Typed as boolean, so that code behind them is still checked.
export const ADVANCED_WORKSPACE_ENABLED: boolean = false;
export const WORK_MODE_ENABLED: boolean = false;

export function isMessagingEnabled(
  isSignedIn: boolean,
  features: AccountFeatures,
  isBuiltIn: boolean = MESSAGING_ENABLED,
): boolean {
  return isBuiltIn && isSignedIn && features.messages.enabled;
}
