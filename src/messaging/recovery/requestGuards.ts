interface Lease {
  scope: string;
  generation: number;
}

/** Lease: only one recovery at a time runs for each account. */
export class ImScopeLease {
  private readonly holders = new Map<string, Lease>();

  /** Returns null while another recovery holds the scope. */
  begin(scope: string, generation: number): Lease | null {
    if (this.holders.has(scope)) return null;
    const lease = { scope, generation };
    this.holders.set(scope, lease);
    return lease;
  }

  owns(lease: Lease, scope: string, generation: number): boolean {
    return lease.scope === scope && lease.generation === generation && this.holders.get(scope) === lease;
  }

  release(lease: Lease): void {
    if (this.holders.get(lease.scope) === lease) this.holders.delete(lease.scope);
  }
}

/** Coalescing: requests that come while it is busy are remembered as a single one. */
export class QueuedRequestGate {
  private isQueued = false;

  request(isBusy: boolean): 'queued' | 'run' {
    if (!isBusy) return 'run';
    this.isQueued = true;
    return 'queued';
  }

  takeQueued(): boolean {
    const wasQueued = this.isQueued;
    this.isQueued = false;
    return wasQueued;
  }

  reset(): void {
    this.isQueued = false;
  }
}

/** Latest request wins, separately for each key: responses to earlier ones are ignored. */
export class ImRequestTokens {
  private readonly tokens = new Map<string, number>();
  private counter = 0;

  begin(key: string): number {
    this.counter += 1;
    this.tokens.set(key, this.counter);
    return this.counter;
  }

  owns(key: string, token: number): boolean {
    return this.tokens.get(key) === token;
  }

  delete(key: string): void {
    this.tokens.delete(key);
  }

  invalidate(keys: Iterable<string>): void {
    for (const key of keys) this.tokens.delete(key);
  }

  clear(): void {
    this.tokens.clear();
  }
}

/** Whether a series of writes has changed something on the server that must be loaded again. Returns true only once. */
export class CanonicalWriteSettlement {
  private hasSucceeded = false;
  private isSettled = false;

  noteCanonicalWriteSuccess(): void {
    if (!this.isSettled) this.hasSucceeded = true;
  }

  settle(isStillCurrent: boolean): boolean {
    if (this.isSettled) return false;
    this.isSettled = true;
    return this.hasSucceeded && isStillCurrent;
  }
}
