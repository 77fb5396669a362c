import type { MascotActivityKind } from '../../../common/bridge/bridgeTypes';
import { drawClip, drawDelay, type Leisure, type LeisureId, type SleepReason, startLeisure } from './leisure';

type WakeClip = `wake-${'thinking' | 'work'}-from-${'sleep' | 'hover'}`;

/** What the mascot does without the pointer. */
export type MascotClip =
  | 'sleep'
  | 'awake-idle'
  | 'work'
  | 'work-end'
  | 'thinking'
  | 'thinking-to-deep'
  | 'deep-thinking'
  | 'deep-to-executing'
  | 'work-to-sleep'
  | WakeClip
  | 'leisure'
  | 'leisure-return';

/** Reactions to the pointer: awake, the mascot types wildly; asleep, it looks up, then lies down again. */
export type MascotReaction = 'frenzy' | 'look-up' | 'lie-down';

export interface MascotMoves {
  clip: MascotClip;
  /** In milliseconds, like every time here. */
  clipStartedAt: number;
  /** How much of the clip is skipped at its start, from 0 to 1. */
  skipped: number;
  /** Increases whenever a film starts. */
  take: number;
  reaction: { name: MascotReaction; startedAt: number; isOver: boolean } | null;
  /** Whether the pointer is on the mascot, or its bubble is open. */
  isTouched: boolean;
  activity: MascotActivityKind;
  turnId: string | null;
  /** When the turn began to think deeply. */
  deepSince: number;
  leisure: Leisure;
  leisureId: LeisureId;
  /** When the mascot gets bored and amuses itself, unless something else happens first. */
  boredAt: number;
}

export type MascotEvent =
  | { type: 'activity'; activity: MascotActivityKind; turnId: string | null }
  | { type: 'touched'; isTouched: boolean }
  | { type: 'film-ended' }
  /** The time that `nextMoveAt` returned has come. While the user is away, the mascot doesn't amuse itself. */
  | { type: 'time'; isUserAway: boolean };

const THINKING_MIN_MS = 5000;
const DEEP_DELAY_MS = 1200;
const DEEP_THINKING_MIN_MS = 1000;
const AWAKE_MS = 30_000;
/** Where the wake-up film continues if the turn ends during it, from 0 to 1. From here on the cut isn't visible. */
const WAKE_DONE_FRACTION = 0.78;

export function startMoves(now: number, seed: number): MascotMoves {
  const moves: MascotMoves = {
    clip: 'sleep',
    clipStartedAt: now,
    skipped: 0,
    take: 0,
    reaction: null,
    isTouched: false,
    activity: 'ready',
    turnId: null,
    deepSince: 0,
    leisure: startLeisure(seed),
    leisureId: 'sunglasses',
    boredAt: 0,
  };
  return fallAsleep(moves, now, 'cold-start');
}

/**
 * State machine: returns what the mascot does after an event. `played` is how much of the current film has played, from
 * 0 to 1.
 */
export function move(moves: MascotMoves, event: MascotEvent, now: number, played: number): MascotMoves {
  switch (event.type) {
    case 'activity':
      return takeActivity(moves, event, now, played);
    case 'touched':
      return takeTouch({ ...moves, isTouched: event.isTouched }, now, played);
    case 'film-ended':
      return moves.reaction ? endReactionFilm(moves, now) : endClip(moves, now);
    case 'time':
      return takeTime(moves, event.isUserAway, now);
    default:
      return event satisfies never;
  }
}

/** Returns when the next `time` event is due, or `Infinity`. */
export function nextMoveAt({ clip, clipStartedAt, activity, deepSince, reaction, boredAt }: MascotMoves): number {
  if (clip === 'awake-idle') return clipStartedAt + AWAKE_MS;
  if (reaction) return Infinity;
  if (clip === 'sleep') return boredAt;
  if (clip === 'thinking' && activity === 'deep-thinking') {
    return Math.max(clipStartedAt + THINKING_MIN_MS, deepSince) + DEEP_DELAY_MS;
  }
  if (clip === 'deep-thinking' && !isThinking(activity)) return clipStartedAt + DEEP_THINKING_MIN_MS;
  return Infinity;
}

function takeTime(moves: MascotMoves, isUserAway: boolean, now: number): MascotMoves {
  if (now < nextMoveAt(moves)) return moves;
  switch (moves.clip) {
    case 'awake-idle':
      return play(moves, 'work-to-sleep', now);
    case 'thinking':
      return play(moves, 'thinking-to-deep', now);
    case 'deep-thinking':
      return play(moves, 'deep-to-executing', now);
    default: {
      if (isUserAway) return waitToBeBored(moves, now, 'repeat');
      const { id, leisure } = drawClip(moves.leisure);
      return play({ ...moves, leisure, leisureId: id }, 'leisure', now);
    }
  }
}

function takeActivity(
  before: MascotMoves,
  { activity, turnId }: { activity: MascotActivityKind; turnId: string | null },
  now: number,
  played: number,
): MascotMoves {
  // A turn often reports the same activity again, with new text for the bar.
  if (activity === before.activity && turnId === before.turnId) return before;
  const { clip } = before;
  const deepSince = before.activity === 'deep-thinking' ? before.deepSince : now;
  const moves = { ...before, activity, turnId, deepSince };
  if (!isOver(activity)) return turnTo(moves, activity, now, played);

  // The mascot is already idle or asleep, or its current clip leads there.
  if (['awake-idle', 'sleep', 'work-to-sleep', 'leisure', 'leisure-return'].includes(clip)) return moves;
  if (['deep-thinking', 'thinking-to-deep', 'deep-to-executing'].includes(clip)) return moves;
  if (isWakeClip(clip)) return turnTo(moves, 'done', now, played);
  return play(moves, 'awake-idle', now);
}

/** Starts the shortest transition from the current clip to the one for the activity. */
function turnTo(moves: MascotMoves, activity: MascotActivityKind, now: number, played: number): MascotMoves {
  const { clip, reaction } = moves;
  const wake = (origin: 'sleep' | 'hover', skipped: number) =>
    play(moves, `wake-${isThinking(activity) ? 'thinking' : 'work'}-from-${origin}`, now, skipped);

  if (clip === 'leisure') return play(moves, 'leisure-return', now);
  if (clip === 'leisure-return') return moves;
  if (isWakeClip(clip)) {
    const skipped = activity === 'done' ? Math.max(played, WAKE_DONE_FRACTION) : played;
    return wake(clip.endsWith('hover') ? 'hover' : 'sleep', skipped);
  }
  if (reaction?.name === 'look-up') return wake(played >= 0.5 ? 'hover' : 'sleep', 0);
  if (reaction?.name === 'lie-down') return wake(played <= 0.5 ? 'hover' : 'sleep', 0);
  if (clip === 'sleep') return wake('sleep', 0);
  if (clip === 'work-to-sleep') return wake('sleep', 1 - played);
  if (clip === 'deep-thinking' && !isThinking(activity)) return reaction ? stopReacting(moves, now) : moves;
  const target = activity === 'done' ? 'work-end' : clipOf(activity);
  return clip === target && !reaction ? moves : play(moves, target, now);
}

function endClip(moves: MascotMoves, now: number): MascotMoves {
  const { clip, activity } = moves;
  switch (clip) {
    case 'leisure':
      return fallAsleep(moves, now, 'repeat');
    case 'leisure-return': {
      const asleep = fallAsleep(moves, now, 'repeat');
      return isIdle(activity) ? takeTouch(asleep, now, 0) : turnTo(asleep, activity, now, 0);
    }
    case 'work-to-sleep':
      return fallAsleep(moves, now, 'post-task');
    case 'thinking-to-deep':
      if (activity === 'deep-thinking') return play(moves, 'deep-thinking', now);
      break;
    case 'sleep':
    case 'awake-idle':
    case 'work':
    case 'thinking':
    case 'deep-thinking':
      return moves;
  }
  return play(moves, isIdle(activity) ? 'awake-idle' : clipOf(activity), now);
}

function takeTouch(moves: MascotMoves, now: number, played: number): MascotMoves {
  const { clip, reaction, isTouched } = moves;
  if (!isTouched) {
    if (reaction?.name === 'look-up') return react(moves, 'lie-down', now, 1 - played);
    return reaction?.isOver ? stopReacting(moves, now) : moves;
  }
  if (reaction) return reaction.name === 'lie-down' ? react(moves, 'look-up', now, 1 - played) : moves;
  if (clip === 'leisure') return play(moves, 'leisure-return', now);
  if (clip === 'sleep') return react(moves, 'look-up', now, 0);
  const isAtRest = ['work', 'awake-idle', 'thinking', 'deep-thinking'].includes(clip);
  return isAtRest ? react(moves, 'frenzy', now, 0) : moves;
}

function endReactionFilm(moves: MascotMoves, now: number): MascotMoves {
  const { reaction, isTouched } = moves;
  if (!reaction || reaction.isOver) return moves;
  if (reaction.name === 'lie-down' || (reaction.name === 'frenzy' && !isTouched)) return stopReacting(moves, now);
  return { ...moves, reaction: { ...reaction, isOver: true } };
}

function react(moves: MascotMoves, name: MascotReaction, now: number, skipped: number): MascotMoves {
  const startedAt = moves.reaction?.startedAt ?? now;
  return { ...moves, reaction: { name, startedAt, isOver: false }, skipped, take: moves.take + 1 };
}

/** Resumes the clip from before the reaction. The time of the reaction doesn't count. */
function stopReacting(moves: MascotMoves, now: number): MascotMoves {
  if (moves.clip === 'sleep') return fallAsleep(moves, now, 'repeat');
  const pausedMs = moves.clip === 'awake-idle' ? 0 : now - (moves.reaction?.startedAt ?? now);
  return { ...play(moves, moves.clip, now), clipStartedAt: moves.clipStartedAt + pausedMs };
}

function fallAsleep(moves: MascotMoves, now: number, reason: SleepReason): MascotMoves {
  // No film has to play: all clips that lead here end with the mascot asleep.
  const asleep: MascotMoves = { ...moves, clip: 'sleep', clipStartedAt: now, reaction: null };
  return waitToBeBored(reason === 'cold-start' ? play(moves, 'sleep', now) : asleep, now, reason);
}

function waitToBeBored(moves: MascotMoves, now: number, reason: SleepReason): MascotMoves {
  const { delayMs, leisure } = drawDelay(moves.leisure, reason);
  return { ...moves, leisure, boredAt: now + delayMs };
}

function play(moves: MascotMoves, clip: MascotClip, now: number, skipped = 0): MascotMoves {
  return { ...moves, clip, clipStartedAt: now, skipped, take: moves.take + 1, reaction: null };
}

function clipOf(activity: MascotActivityKind): 'thinking' | 'work' {
  return isThinking(activity) ? 'thinking' : 'work';
}

function isWakeClip(clip: MascotClip): clip is WakeClip {
  return clip.startsWith('wake-');
}

function isThinking(activity: MascotActivityKind): boolean {
  return activity === 'thinking' || activity === 'deep-thinking';
}

/** Whether there is no turn, or one that ended without success. */
function isOver(activity: MascotActivityKind): boolean {
  return activity === 'ready' || activity === 'error' || activity === 'cancelled';
}

function isIdle(activity: MascotActivityKind): boolean {
  return isOver(activity) || activity === 'done';
}
