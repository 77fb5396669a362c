interface ReconcilerOptions<Canonical, Value> {
  /** The state that the server confirmed last. */
  canonical: Canonical;
  selected(canonical: Canonical): Value;
  request(desired: Value): Promise<Canonical>;
  /** Shows `value` in place of the confirmed one. */
  project(canonical: Canonical, value: Value): void;
  failed(error: unknown): void;
}

/**
 * Optimistic update with rollback. The screen shows the latest choice at once. Requests run one after another, and
 * choices that were changed again in the meantime are never sent.
 */
export class DesiredStateReconciler<Canonical, Value> {
  private canonical: Canonical;
  private desired: Value;
  private running: Promise<boolean> | null = null;
  private isCancelled = false;

  constructor(private readonly options: ReconcilerOptions<Canonical, Value>) {
    this.canonical = options.canonical;
    this.desired = options.selected(options.canonical);
  }

  /** Resolves once the latest value is confirmed or refused: to true if no request failed. */
  async setDesired(value: Value): Promise<boolean> {
    if (this.isCancelled) return false;
    this.desired = value;
    this.options.project(this.canonical, value);
    this.running ??= this.drain().finally(() => {
      this.running = null;
    });
    return this.running;
  }

  /** Lets the running request finish, but starts no other. */
  cancel(): void {
    this.isCancelled = true;
  }

  private async drain(): Promise<boolean> {
    const { selected, request, project, failed } = this.options;
    let hasFailed = false;
    while (!this.isCancelled && selected(this.canonical) !== this.desired) {
      const target = this.desired;
      try {
        this.canonical = await request(target);
        project(this.canonical, this.desired);
      } catch (error) {
        hasFailed = true;
        // The user has already chosen otherwise, so this failure doesn't matter.
        if (this.desired !== target) continue;
        project(this.canonical, selected(this.canonical));
        failed(error);
        return false;
      }
    }
    return !this.isCancelled && !hasFailed;
  }
}
