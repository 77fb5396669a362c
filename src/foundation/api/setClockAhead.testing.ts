import { onTestFinished } from 'vitest';
import { tokenOf } from '../account/accountPeers.testing';
import { readCloudClock } from './cloudClock';

/** Until the test ends, the clock of this machine counts as so far ahead of the cloud's. */
export function setClockAhead(leadSeconds: number): void {
  const setLead = (seconds: number) =>
    readCloudClock({ access_token: tokenOf('ann'), expires_at: Math.floor(Date.now() / 1000) + 3600 + seconds });
  setLead(leadSeconds);
  onTestFinished(() => void setLead(0));
}
