import type { AgentRunWake } from '../imState';
import { compareImSequences } from '../wire/imSequences';

export type WakeOutcome = 'resolved' | 'discard' | 'retry';
type Handler = (wake: AgentRunWake, signal: AbortSignal) => Promise<WakeOutcome>;

interface Task {
  wake: AgentRunWake;
  attempts: number;
  isExhausted: boolean;
  controller?: AbortController;
  timer?: ReturnType<typeof setTimeout>;
}

const MAX_CONCURRENCY = 3;
const MAX_ATTEMPTS = 3;
const MAX_TASKS = 256;
const RETRY_DELAY_MS = 250;

/** Work queue with retries: fetches the announced runs, newest first. Gives up on a run after `MAX_ATTEMPTS`. */
export class AgentRunWakeQueue {
  private readonly tasks = new Map<string, Task>();
  private handler: Handler | null = null;

  reconcile(wakes: readonly AgentRunWake[], handler: Handler): void {
    this.handler = handler;
    const wanted = [...wakes]
      .sort((a, b) => compareImSequences(b.accountSeq, a.accountSeq) || (a.runId < b.runId ? 1 : -1))
      .slice(0, MAX_TASKS);
    const wantedIds = new Set(wanted.map(({ runId }) => runId));
    for (const runId of [...this.tasks.keys()]) if (!wantedIds.has(runId)) this.cancel(runId);
    for (const wake of wanted) {
      const known = this.tasks.get(wake.runId)?.wake;
      const isSame = known?.conversationId === wake.conversationId;
      if (known && isSame && compareImSequences(known.accountSeq, wake.accountSeq) >= 0) continue;
      this.cancel(wake.runId);
      this.tasks.set(wake.runId, { wake, attempts: 0, isExhausted: false });
    }
    this.pump();
  }

  cancelConversations(ids: readonly string[]): void {
    for (const { wake } of [...this.tasks.values()]) if (ids.includes(wake.conversationId)) this.cancel(wake.runId);
    this.pump();
  }

  reset(): void {
    for (const runId of [...this.tasks.keys()]) this.cancel(runId);
    this.handler = null;
  }

  private cancel(runId: string): void {
    const task = this.tasks.get(runId);
    if (!task) return;
    this.tasks.delete(runId);
    clearTimeout(task.timer);
    task.controller?.abort(new DOMException('Agent run recovery was canceled.', 'AbortError'));
  }

  private pump(): void {
    const tasks = [...this.tasks.values()];
    const free = MAX_CONCURRENCY - tasks.filter(({ controller }) => controller).length;
    const ready = tasks.filter(({ controller, isExhausted, timer }) => !controller && !isExhausted && !timer);
    for (const task of ready.slice(0, Math.max(0, free))) void this.run(task);
  }

  private async run(task: Task): Promise<void> {
    const { handler } = this;
    if (!handler) return;
    const controller = new AbortController();
    task.controller = controller;
    task.attempts += 1;
    const outcome = await handler(task.wake, controller.signal).catch((): WakeOutcome => 'retry');
    task.controller = undefined;
    if (this.tasks.get(task.wake.runId) === task) {
      if (outcome !== 'retry') this.tasks.delete(task.wake.runId);
      else if (task.attempts >= MAX_ATTEMPTS) task.isExhausted = true;
      else this.waitAndRetry(task);
    }
    this.pump();
  }

  private waitAndRetry(task: Task): void {
    task.timer = setTimeout(() => {
      task.timer = undefined;
      this.pump();
    }, RETRY_DELAY_MS * task.attempts);
  }
}
