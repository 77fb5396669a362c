interface BudgetOptions {
  maxPages: number;
  maxDurationMs: number;
  now?: () => number;
}

/** Limits the pages and the time of one recovery, so that other work gets its turn. */
export class ImRecoveryBudget {
  private readonly maxPages: number;
  private readonly now: () => number;
  private readonly deadline: number;
  private usedPages = 0;

  constructor({ maxPages, maxDurationMs, now = () => performance.now() }: BudgetOptions) {
    if (!Number.isSafeInteger(maxPages) || maxPages <= 0) {
      throw new Error('Messages recovery page budget must be a positive integer.');
    }
    if (!Number.isFinite(maxDurationMs) || maxDurationMs <= 0) {
      throw new Error('Messages recovery time budget must be positive.');
    }
    this.maxPages = maxPages;
    this.now = now;
    this.deadline = now() + maxDurationMs;
  }

  consume(): void {
    this.usedPages += 1;
  }

  canContinue(): boolean {
    return this.usedPages < this.maxPages && this.now() < this.deadline;
  }
}

/** The position of a recovery that its budget has interrupted. */
export class ImRecoveryWorkCursor {
  private readonly ids: readonly string[];
  private position = 0;
  private work: { after: string; needsHistory: boolean } | null = null;

  constructor(conversationIds: readonly string[]) {
    this.ids = [...conversationIds];
  }

  get done(): boolean {
    return this.position >= this.ids.length;
  }

  get currentId(): string | null {
    return this.ids[this.position] ?? null;
  }

  get active(): { after: string; needsHistory: boolean } | null {
    return this.work;
  }

  begin(after: string): void {
    if (!this.done && !this.work) this.work = { after, needsHistory: false };
  }

  advance(after: string): void {
    this.assertStarted();
    this.work = { after, needsHistory: false };
  }

  requireHistory(): void {
    const { after } = this.assertStarted();
    this.work = { after, needsHistory: true };
  }

  completeCurrent(): void {
    if (this.done) return;
    this.position += 1;
    this.work = null;
  }

  private assertStarted(): { after: string } {
    if (!this.work) throw new Error('Messages recovery work has not started.');
    return this.work;
  }
}
