import { randomUUID } from 'node:crypto';
import { fieldsOf } from '../../common/jsonObject';
import type { ImInstallation } from '../../src/messaging/wire/accountSync';
import { type AccountRoute, ApiFailure, textOf } from '../http';
import { checkDeviceProof, thumbprintOf } from './deviceProof';
import { answerOnce } from './imCall';
import { imDataOf, mailboxOf } from './imData';

const CHALLENGE_LIFETIME_MS = 5 * 60_000;

const challenges = new Map<string, { accountId: string; nonce: string; until: number }>();

/** Registers a device. All other requests need a registered one. */
export const installationRoutes: Record<string, AccountRoute> = {
  'POST /v1/im/installations/challenges': ({ account }) => {
    const id = randomUUID();
    const nonce = randomUUID();
    challenges.set(id, { accountId: account.id, nonce, until: Date.now() + CHALLENGE_LIFETIME_MS });
    return { challenge_id: id, nonce };
  },

  'POST /v1/im/installations': (call) => {
    const { account, body, cloud, request } = call;
    const im = imDataOf(cloud.data);
    const mailbox = mailboxOf(im, account);
    const key = textOf(request.headers['idempotency-key']);
    return answerOnce(im.answersOf(mailbox), key, JSON.stringify(body), () => {
      const challengeId = textOf(body.challenge_id);
      const challenge = challenges.get(challengeId);
      challenges.delete(challengeId);
      if (challenge?.accountId !== account.id || challenge.until < Date.now()) {
        throw new ApiFailure(409, 'IM_INSTALLATION_CHALLENGE_INVALID', 'Ask for a new challenge');
      }
      const thumbprint = checkDeviceProof(call, challenge.nonce);
      if (thumbprint !== thumbprintOf(fieldsOf(body.public_key_jwk))) {
        throw new ApiFailure(400, 'INVALID_REQUEST', 'The proof was signed by another key');
      }
      const now = new Date().toISOString();
      const installation: ImInstallation = {
        id: randomUUID(),
        platform: textOf(body.platform),
        app_version: textOf(body.app_version),
        key_algorithm: 'ES256',
        public_key_thumbprint: thumbprint,
        credential_version: 1,
        last_seen_at: now,
        revoked_at: null,
        created_at: now,
      };
      mailbox.installations.set(installation.id, installation);
      return installation;
    });
  },
};
