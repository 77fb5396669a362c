/*
 * Drives the mascot's moves with a simulated clock and checks which clip or reaction follows each
 * event. `startMascot` holds the time and the current moves, and its functions replace them with
 * what `move` returns. The tests end films and advance the clock by hand, so no video plays and no
 * real time passes. The last test leaves the moves out and draws leisure clips directly.
 */
import { expect, test } from 'vitest';
import type { MascotActivityKind } from '../../../common/bridge/bridgeTypes';
import { drawClip, startLeisure } from './leisure';
import { type MascotClip, type MascotEvent, type MascotMoves, move, nextMoveAt, startMoves } from './mascotMoves';

/** Simulates the mascot's window. The test ends the films and moves the clock. */
function startMascot() {
  let now = 0;
  let moves: MascotMoves = startMoves(0, 1);
  const tell = (event: MascotEvent, played = 0) => {
    moves = move(moves, event, now, played);
  };
  return {
    // A reaction covers the clip beneath it, so it is what the user would see.
    clip: () => moves.reaction?.name ?? moves.clip,
    skipped: () => moves.skipped,
    report: (activity: MascotActivityKind, played = 0) => tell({ type: 'activity', activity, turnId: 'a' }, played),
    touch: (isTouched: boolean, played = 0) => tell({ type: 'touched', isTouched }, played),
    endFilm: () => tell({ type: 'film-ended' }, 1),
    /** Moves the clock to the mascot's next move, and returns that time. */
    wait({ isUserAway = false } = {}) {
      // The clock jumps to the due time first, because the move is made only when the `time` event
      // arrives with it.
      now = nextMoveAt(moves);
      tell({ type: 'time', isUserAway });
      return now;
    },
    pass(ms: number) {
      now += ms;
      tell({ type: 'time', isUserAway: false });
    },
  };
}

test('during a turn it wakes, thinks, thinks deeply and works, and afterwards it rests and falls asleep', () => {
  const { clip, report, endFilm, wait, pass } = startMascot();
  const seen: (MascotClip | string)[] = [];
  const see = () => seen.push(clip());
  report('thinking');
  see();
  endFilm();
  see();
  pass(1000);
  report('deep-thinking');
  // Thinking began at 0 and lasts at least 6200 ms, so the report at 1000 has to wait.
  expect(wait()).toBe(6200);
  see();
  endFilm();
  report('executing');
  see();
  // Deep thinking began at 6200 and stays for at least a second, although the work is already
  // reported.
  expect(wait()).toBe(7200);
  see();
  endFilm();
  see();
  report('done');
  see();
  endFilm();
  see();
  report('ready');
  // It rests for 30 seconds, counted from 7200, before it falls asleep.
  expect(wait()).toBe(37_200);
  see();
  endFilm();
  see();
  expect(seen).toEqual([
    'wake-thinking-from-sleep',
    'thinking',
    'thinking-to-deep',
    'deep-thinking',
    'deep-to-executing',
    'work',
    'work-end',
    'awake-idle',
    'work-to-sleep',
    'sleep',
  ]);
  // After a turn, the `post-task` delay applies, which is at most 2200 ms.
  expect(wait()).toBeLessThanOrEqual(37_200 + 2200);
  expect(clip()).toBe('leisure');
});

test('deep thinking that begins late in a turn is still shown after a delay', () => {
  const { report, endFilm, pass, wait } = startMascot();
  report('thinking');
  endFilm();
  pass(8000);
  report('deep-thinking');
  // The 6200 ms have long passed, so only the 1200 ms after the report at 8000 count.
  expect(wait()).toBe(9200);
});

test('the time of a reaction to the pointer does not count towards the delay of deep thinking', () => {
  const { report, endFilm, pass, wait, touch, clip } = startMascot();
  report('thinking');
  endFilm();
  report('deep-thinking');
  pass(1000);
  touch(true);
  expect(clip()).toBe('frenzy');
  pass(10_000);
  endFilm();
  touch(false);
  // The usual 6200 ms, plus the 10,000 ms that the reaction took.
  expect(wait()).toBe(16_200);
});

test('work that begins while it is falling asleep wakes it from its current pose', () => {
  const { report, endFilm, wait, clip, skipped } = startMascot();
  report('executing');
  endFilm();
  report('error');
  wait();
  expect(clip()).toBe('work-to-sleep');
  // It is 30% of the way to sleep, so the waking film starts 70% in, where the pose is about the
  // same.
  report('executing', 0.3);
  expect(clip()).toBe('wake-work-from-sleep');
  expect(skipped()).toBeCloseTo(0.7);
  report('done', 0.1);
  expect(skipped()).toBe(0.78);
  endFilm();
  expect(clip()).toBe('awake-idle');
});

test('asleep, it looks up at the pointer and lies down again, unless there is work', () => {
  const { touch, clip, endFilm, report } = startMascot();
  touch(true);
  expect(clip()).toBe('look-up');
  endFilm();
  touch(false, 1);
  expect(clip()).toBe('lie-down');
  endFilm();
  expect(clip()).toBe('sleep');
  touch(true);
  endFilm();
  // The pointer is still on the mascot and the look-up film is over, so it wakes from the raised
  // pose.
  report('thinking', 1);
  expect(clip()).toBe('wake-thinking-from-hover');
});

test.each<{ who: string; next: MascotClip | 'look-up' }>([
  { who: 'work', next: 'wake-work-from-sleep' },
  { who: 'the pointer', next: 'look-up' },
])('$who interrupts its free time, and it returns to its laptop first', ({ who, next }) => {
  const { wait, clip, touch, report, endFilm } = startMascot();
  wait();
  if (who === 'work') report('executing');
  else touch(true);
  expect(clip()).toBe('leisure-return');
  endFilm();
  expect(clip()).toBe(next);
});

test('it amuses itself every 28 to 76 seconds, but not while the user is away', () => {
  const { wait, endFilm, clip } = startMascot();
  let last = wait();
  for (let round = 0; round < 12; round += 1) {
    expect(clip()).toBe('leisure');
    endFilm();
    // The clock stands still while a film ends, so the difference is the delay alone.
    const pauseMs = wait() - last;
    last += pauseMs;
    expect(pauseMs).toBeGreaterThanOrEqual(28_000);
    expect(pauseMs).toBeLessThanOrEqual(76_000);
  }
  endFilm();
  // The due leisure clip is skipped while the user is away, and another one is scheduled.
  wait({ isUserAway: true });
  expect(clip()).toBe('sleep');
  wait();
  expect(clip()).toBe('leisure');
});

test('each leisure clip is from another category than the last, and none is repeated within five', () => {
  let leisure = startLeisure(7);
  const ids: string[] = [];
  for (let count = 0; count < 500; count += 1) {
    const next = drawClip(leisure);
    expect(next.leisure.category).not.toBe(leisure.category);
    leisure = next.leisure;
    ids.push(next.id);
  }
  // All clips of the four pools have to turn up: 4 + 5 + 4 + 3.
  expect(new Set(ids).size).toBe(16);
  // No category follows itself, so at most two of the last five clips are from the newly drawn
  // one. Even `rest`, with three clips, therefore has one left that isn't a repeat.
  expect(ids.filter((id, index) => ids.slice(Math.max(0, index - 5), index).includes(id))).toEqual([]);
});
