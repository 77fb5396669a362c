import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { createFilmPlayer, type FilmPlayer } from './filmPlayer';
import { filmOf } from './mascotFilms';
import { type MascotEvent, type MascotMoves, move, nextMoveAt, startMoves } from './mascotMoves';

/** The longest delay that a timer can have. */
const FOREVER_MS = 2 ** 31 - 1;

/**
 * Animates the mascot on the canvas. With reduced motion, or after a film failed to load, it is shown in still images.
 */
export function useMascotMoves(canvas: RefObject<HTMLCanvasElement | null>): {
  moves: MascotMoves;
  tell(event: MascotEvent): void;
} {
  const [moves, setMoves] = useState(() => startMoves(performance.now(), Date.now()));
  const [hasFailed, setHasFailed] = useState(false);
  const isStill = useReducedMotion() || hasFailed;
  const player = useRef<FilmPlayer>(null);

  const tell = useCallback((event: MascotEvent) => {
    const played = player.current?.played() ?? 1;
    setMoves((last) => move(last, event, performance.now(), played));
  }, []);

  useEffect(() => {
    if (isStill || !canvas.current) return;
    const started = createFilmPlayer(canvas.current, {
      onEnd: () => tell({ type: 'film-ended' }),
      onFailure: () => setHasFailed(true),
    });
    player.current = started;
    return () => {
      player.current = null;
      started.stop();
    };
  }, [isStill, canvas, tell]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each take is one film
  useEffect(() => {
    if (player.current) player.current.show(filmOf(moves));
    // Without films, each transition ends at once.
    else tell({ type: 'film-ended' });
  }, [moves.take, isStill]);

  useEffect(() => {
    let timer: number | undefined;
    function waitWhileVisible() {
      clearTimeout(timer);
      if (document.hidden || (isStill && moves.clip === 'sleep')) return;
      // Rounded up: if the timer fired too early, nothing would change and no other timer would start.
      const delayMs = Math.min(Math.ceil(nextMoveAt(moves) - performance.now()), FOREVER_MS);
      timer = window.setTimeout(passTime, delayMs);
    }
    async function passTime() {
      const isUserAway = moves.clip === 'sleep' && (await window.desktopZibboAPI?.isUserAway().catch(() => false));
      tell({ type: 'time', isUserAway: isUserAway === true });
    }
    waitWhileVisible();
    document.addEventListener('visibilitychange', waitWhileVisible);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', waitWhileVisible);
    };
  }, [moves, isStill, tell]);

  return { moves, tell };
}

function useReducedMotion(): boolean {
  const [query] = useState(() => matchMedia('(prefers-reduced-motion: reduce)'));
  const [isReduced, setIsReduced] = useState(query.matches);
  useEffect(() => {
    const update = () => setIsReduced(query.matches);
    query.addEventListener('change', update);
    return () => query.removeEventListener('change', update);
  }, [query]);
  return isReduced;
}
