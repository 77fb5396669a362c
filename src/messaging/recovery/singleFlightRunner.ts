export type FlightResult = 'complete' | 'continue';
type Task = () => Promise<FlightResult>;

/** Single flight: one run at a time. Requests during a run cause one more, with the latest task. */
export class SingleFlightRunner {
  private flight: Promise<void> | null = null;
  private isWantedAgain = false;
  private nextTask: Task | null = null;

  /** Settles after the last run, for all callers. */
  request(task: Task): Promise<void> {
    if (this.flight) {
      this.isWantedAgain = true;
      this.nextTask = task;
      return this.flight;
    }
    const flight = this.run(task).finally(() => {
      if (this.flight !== flight) return;
      this.flight = null;
      this.nextTask = null;
    });
    this.flight = flight;
    return flight;
  }

  private async run(first: Task): Promise<void> {
    const errors: unknown[] = [];
    let task = first;
    do {
      this.isWantedAgain = false;
      this.nextTask = null;
      try {
        if ((await task()) === 'continue') this.isWantedAgain = true;
      } catch (error) {
        errors.push(error);
      }
      task = this.nextTask ?? task;
    } while (this.isWantedAgain);
    if (errors.length > 0) throw errors[0];
  }
}
