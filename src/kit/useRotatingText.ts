import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** The styles of an element for one frame of the animation. */
type Picture = Partial<Pick<CSSStyleDeclaration, 'opacity' | 'clipPath'>>;

/**
 * A few frames look smooth enough. A browser animation would draw 60 a second, and each frame takes some milliseconds
 * of processor time, however little it changes.
 */
const FADE_OUT: readonly Picture[] = [{ opacity: '0.67' }, { opacity: '0.33' }, { opacity: '0' }];
const ENTRANCES = {
  fade: [{ opacity: '0.33' }, { opacity: '0.67' }, { opacity: '' }],
  wipe: ['60%', '35%', '18%', '8%', ''].map((hidden) => ({
    opacity: '',
    clipPath: hidden && `inset(0 ${hidden} 0 0)`,
  })),
} satisfies Record<string, readonly Picture[]>;

/** After this many changes without pointer or key events, the user probably isn't looking. */
const UNSEEN_CHANGES = 5;

interface RotatingTextOptions {
  intervalMs?: number;
  /** How long a text takes to disappear, and the next one to appear. */
  fadeMs?: number;
  /** With "wipe", the first text is animated, too. */
  entrance?: keyof typeof ENTRANCES;
  paused?: boolean;
}

/**
 * Rotates through lines of text, starting with a random one, and animates the element with the returned `ref`. Stops
 * while there is no user input in the window.
 */
export function useRotatingText<Shown extends HTMLElement>(
  texts: readonly string[],
  { intervalMs = 4000, fadeMs = 400, entrance = 'fade', paused = false }: RotatingTextOptions = {},
): { text: string; ref: RefObject<Shown | null> } {
  const [index, setIndex] = useState(() => Math.floor(Math.random() * texts.length));
  const ref = useRef<Shown>(null);
  const count = texts.length;

  useLayoutEffect(() => {
    const { current: element } = ref;
    if (!element || paused || count < 2) return;
    const showNext = () => setIndex((current) => (current + 1) % count);
    const play = (pictures: readonly Picture[], delayMs: number) =>
      pictures.map((picture, at) =>
        window.setTimeout(() => Object.assign(element.style, picture), delayMs + ((at + 1) / pictures.length) * fadeMs),
      );

    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    let timers: number[] = [];
    if (entrance === 'wipe' && !isStill) {
      element.style.opacity = '0';
      timers = play(ENTRANCES.wipe, 0);
    }
    let changesLeft = UNSEEN_CHANGES;
    const interval = window.setInterval(() => {
      if (changesLeft === 0) return;
      changesLeft -= 1;
      if (isStill) return showNext();
      timers = [...play(FADE_OUT, 0), window.setTimeout(showNext, fadeMs), ...play(ENTRANCES[entrance], fadeMs)];
    }, intervalMs);
    const goOn = () => {
      changesLeft = UNSEEN_CHANGES;
    };
    window.addEventListener('pointermove', goOn);
    window.addEventListener('keydown', goOn);
    return () => {
      window.removeEventListener('pointermove', goOn);
      window.removeEventListener('keydown', goOn);
      window.clearInterval(interval);
      for (const timer of timers) window.clearTimeout(timer);
      Object.assign(element.style, { opacity: '', clipPath: '' });
    };
  }, [count, intervalMs, fadeMs, entrance, paused]);

  return { text: texts[index % count] ?? '', ref };
}
