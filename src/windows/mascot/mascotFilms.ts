import type { MascotClip, MascotMoves, MascotReaction } from './mascotMoves';

const FILES = import.meta.glob<string>('./clips/*', { eager: true, import: 'default', query: '?url' });

/** A part of a video. Times are in seconds. */
export interface Film {
  /** Increases with each film. */
  take: number;
  url: string;
  from?: number;
  /** Default: the end of the video. */
  to?: number;
  isLoop?: true;
  /** How much of the video to skip at its start, from 0 to 1. */
  skipped?: number;
}

type FilmPart = { name: string } & Pick<Film, 'from' | 'to' | 'isLoop'>;

const TYPING = 'keyboard-frenzy-v1';

/** `sleep` isn't a loop: a playing video takes a sixth of a processor core, a still frame nothing. */
const CLIPS: Record<Exclude<MascotClip, 'leisure'>, FilmPart> = {
  sleep: { name: 'agent-sleep-v1' },
  'awake-idle': { name: 'agent-awake-idle-v1', isLoop: true },
  work: { name: TYPING, to: 3.5, isLoop: true },
  'work-end': { name: TYPING, from: 3.1, to: 3.7 },
  thinking: { name: 'agent-thinking-v3', isLoop: true },
  'thinking-to-deep': { name: 'agent-thinking-to-deep-v2' },
  'deep-thinking': { name: 'agent-deep-thinking-v2', isLoop: true },
  'deep-to-executing': { name: 'agent-deep-to-executing-v2' },
  'work-to-sleep': { name: 'agent-work-to-sleep-v1' },
  'wake-thinking-from-sleep': { name: 'agent-sleep-to-thinking-v1' },
  'wake-thinking-from-hover': { name: 'agent-sleep-hover-to-thinking-v1' },
  'wake-work-from-sleep': { name: 'agent-sleep-to-work-v1' },
  'wake-work-from-hover': { name: 'agent-sleep-hover-to-work-v1' },
  'leisure-return': { name: 'leisure-return-to-laptop-v1' },
};

const REACTIONS: Record<MascotReaction, FilmPart> = {
  frenzy: { name: TYPING, from: 3.5, to: 5.3 },
  'look-up': { name: 'agent-sleep-hover-in-v1' },
  'lie-down': { name: 'agent-sleep-hover-out-v1' },
};

export function filmOf({ clip, reaction, leisureId, take, skipped }: MascotMoves): Film {
  const clipPart: FilmPart = clip === 'leisure' ? { name: `leisure-${leisureId}-v1` } : CLIPS[clip];
  const { name, ...part } = reaction ? REACTIONS[reaction.name] : clipPart;
  return { ...part, take, skipped, url: urlOf(`${name}-alpha-512.webm`) };
}

/** Returns the still image that is shown while no film plays, as with reduced motion. */
export function posterOf({ clip, reaction, leisureId, activity }: MascotMoves): string {
  if (reaction) return reaction.name === 'frenzy' ? poster(TYPING) : poster('agent-sleep-hover-v1');
  if (clip === 'awake-idle') return poster('agent-awake-idle-v1');
  if (clip === 'leisure') return poster(`leisure-${leisureId}-v1`);
  if (clip.startsWith('work')) return poster('agent-idle-typing-v2');
  if (activity === 'thinking' || activity === 'deep-thinking') return poster('agent-thinking-v3');
  return poster(activity === 'executing' ? 'agent-idle-typing-v2' : 'agent-sleep-v1');
}

function poster(name: string): string {
  return urlOf(`${name}-poster-512.webp`);
}

function urlOf(file: string): string {
  const url = FILES[`./clips/zibbo-${file}`];
  if (!url) throw new Error(`There is no picture "${file}" of the mascot`);
  return url;
}
