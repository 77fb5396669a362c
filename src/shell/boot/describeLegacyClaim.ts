import type { LegacyClaimAssessment, LegacyClaimConfirmation } from '../../../common/bridge/bridgeTypes';
import type { LabelKey } from '../../i18n/translate';

export type LegacyInspection =
  { status: 'loading' } | { status: 'failed' } | { status: 'ready'; assessment: LegacyClaimAssessment };

/** What the user may do with the local profile of an older release. */
interface LegacyClaimChoices {
  title: LabelKey;
  body: LabelKey;
  /** Set if the user can take over the profile. A `warning` has to be confirmed first. */
  claim?: { confirmation: LegacyClaimConfirmation; warning?: 'unverified' | 'authority' };
  retry?: 'inspection' | 'startup';
  /** Whether the user can leave the profile as it is and create a new one. */
  canProvision?: boolean;
}

const CLAIMABLE = { title: 'desktop.legacy_claim.title', canProvision: true } as const;
const LOCKED = { title: 'desktop.account_conflict.title', canProvision: true } as const;
const UNREADABLE: LegacyClaimChoices = {
  title: 'desktop.legacy_claim.unreadable_title',
  body: 'desktop.legacy_claim.unreadable_body',
  canProvision: true,
};

export function describeLegacyClaim(isUnreadable: boolean, inspection: LegacyInspection): LegacyClaimChoices {
  if (isUnreadable) return UNREADABLE;
  switch (inspection.status) {
    case 'loading':
      return { title: 'desktop.legacy_claim.checking_title', body: 'desktop.legacy_claim.checking_body' };
    case 'failed':
      return {
        title: 'desktop.legacy_claim.verification_failed_title',
        body: 'desktop.legacy_claim.verification_failed_body',
        retry: 'inspection',
      };
    case 'ready':
      return choicesFor(inspection.assessment);
    default:
      return inspection satisfies never;
  }
}

function choicesFor(assessment: LegacyClaimAssessment): LegacyClaimChoices {
  switch (assessment.status) {
    case 'verified':
      return {
        ...CLAIMABLE,
        body: 'desktop.legacy_claim.verified_body',
        claim: { confirmation: 'verified-identity' },
      };
    case 'unverified':
      return {
        ...CLAIMABLE,
        body: 'desktop.legacy_claim.unverified_body',
        claim: { confirmation: 'manual-unverified', warning: 'unverified' },
      };
    case 'authority-unverified':
      return {
        ...CLAIMABLE,
        body: 'desktop.legacy_claim.authority_unverified_body',
        claim: { confirmation: 'authority-binding', warning: 'authority' },
      };
    case 'blocked':
      return choicesWhenBlocked(assessment.reason);
    default:
      return assessment satisfies never;
  }
}

function choicesWhenBlocked(reason: (LegacyClaimAssessment & { status: 'blocked' })['reason']): LegacyClaimChoices {
  switch (reason) {
    case 'profile-unreadable':
      return UNREADABLE;
    case 'profile-pristine':
      return {
        ...CLAIMABLE,
        body: 'desktop.legacy_claim.pristine_body',
        claim: { confirmation: 'pristine-profile' },
      };
    case 'already-bound':
      return { title: LOCKED.title, body: 'desktop.legacy_claim.retry_body', retry: 'startup' };
    case 'binding-invalid':
      return { ...LOCKED, body: 'desktop.legacy_claim.invalid_binding_body' };
    case 'identity-conflict':
      return { ...LOCKED, body: 'desktop.legacy_claim.identity_conflict_body' };
    case 'bound-to-other-authority':
      return { ...LOCKED, body: 'desktop.legacy_claim.authority_conflict_body' };
    case 'bound-to-other-account':
      return { ...LOCKED, body: 'desktop.account_conflict.body' };
    default:
      return reason satisfies never;
  }
}
