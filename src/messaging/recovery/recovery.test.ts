import { expect, test, vi } from 'vitest';
import { DesiredStateReconciler } from '../actions/desiredStateReconciler';
import { runWithConcurrency } from './runWithConcurrency';
import { type FlightResult, SingleFlightRunner } from './singleFlightRunner';

test('ten requests during a run cause one more run, with the latest task', async () => {
  const runner = new SingleFlightRunner();
  const runs: number[] = [];
  const task = (id: number) => async (): Promise<FlightResult> => {
    runs.push(id);
    return 'complete';
  };
  await Promise.all(Array.from({ length: 11 }, (_, id) => runner.request(task(id))));
  expect(runs).toEqual([0, 10]);
  const answers: FlightResult[] = ['continue', 'continue', 'complete'];
  await runner.request(async () => {
    runs.push(11);
    return answers.shift() as FlightResult;
  });
  expect(runs).toEqual([0, 10, 11, 11, 11]);
});

test("at most four items are processed at once, and a failure doesn't stop the others", async () => {
  let working = 0;
  let most = 0;
  const done: number[] = [];
  const all = runWithConcurrency(
    [1, 2, 3, 4, 5, 6, 7],
    async (item) => {
      most = Math.max(most, ++working);
      await Promise.resolve();
      working--;
      if (item === 2) throw new Error('two');
      done.push(item);
    },
    undefined,
    10,
  );
  await expect(all).rejects.toThrow('two');
  expect([most, done.length]).toEqual([4, 6]);
});

test("quick changes end in the latest choice, and a refusal restores the server's state", async () => {
  const shown: boolean[] = [];
  const request = vi.fn(async (wish: boolean) => wish);
  const failed = vi.fn();
  const pin = new DesiredStateReconciler({
    canonical: false,
    selected: (canonical: boolean) => canonical,
    request,
    project: (_canonical, value: boolean) => shown.push(value),
    failed,
  });
  expect(await Promise.all([pin.setDesired(true), pin.setDesired(false)])).toEqual([true, true]);
  expect([request.mock.calls, shown.at(-1)]).toEqual([[[true], [false]], false]);

  request.mockRejectedValueOnce(new Error('refused'));
  expect(await pin.setDesired(true)).toBe(false);
  expect([shown.at(-1), failed.mock.calls.length]).toEqual([false, 1]);
});
