/// <reference types="vite/client" />
import type { AccountFeatures } from './account/accountFeatures';

// Features that are written but not released. The README at the root explains how to include the first two in a build.
export const MESSAGING_ENABLED: boolean = import.meta.env.MESSAGING_ENABLED === 'true';
export const ADVANCED_WORKSPACE_ENABLED: boolean = import.meta.env.ADVANCED_WORKSPACE_ENABLED === 'true';
export const WORK_MODE_ENABLED: boolean = false;

export function isMessagingEnabled(
  isSignedIn: boolean,
  features: AccountFeatures,
  isBuiltIn: boolean = MESSAGING_ENABLED,
): boolean {
  return isBuiltIn && isSignedIn && features.messages.enabled;
}
