interface ReconcilerOptions<Canonical, Value> {
  /** What the server last confirmed. */
  canonical: Canonical;
  selected(canonical: Canonical): Value;
  request(desired: Value): Promise<Canonical>;
  /** Shows the value over what the server has. */
  project(canonical: Canonical, value: Value): void;
  failed(error: unknown): void;
}

/**
 * Optimistic update with rollback. Quick changes of mind become few requests, one after another, while the screen always
 * shows the latest wish.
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

  /** Answers whether every request of this series succeeded. */
  async setDesired(value: Value): Promise<boolean> {
    if (this.isCancelled) return false;
    this.desired = value;
    this.options.project(this.canonical, value);
    this.running ??= this.drain().finally(() => {
      this.running = null;
    });
    return this.running;
  }

  /** A request that is on its way ends; no other is made. */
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
        // Whoever has changed their mind meanwhile need not hear of the old wish.
        if (this.desired !== target) continue;
        project(this.canonical, selected(this.canonical));
        failed(error);
        return false;
      }
    }
    return !this.isCancelled && !hasFailed;
  }
}
