import { onTestFinished } from 'vitest';
import { tokenOf } from '../account/accountPeers.testing';
import { readCloudClock } from './cloudClock';

/** Simulates a machine clock that is ahead of the cloud's, until the test ends. */
export function setClockAhead(leadSeconds: number): void {
  const setLead = (seconds: number) =>
    readCloudClock({ access_token: tokenOf('ann'), expires_at: Math.floor(Date.now() / 1000) + 3600 + seconds });
  setLead(leadSeconds);
  onTestFinished(() => void setLead(0));
}
