import { type CSSProperties, useEffect, useState } from 'react';

interface RotatingTextOptions {
  intervalMs?: number;
  fadeMs?: number;
  paused?: boolean;
}

/**
 * Goes once through lines of text with a fade between them, starting at a random one. Then it rests, since every fade
 * keeps the processor awake.
 */
export function useRotatingText(
  texts: readonly string[],
  { intervalMs = 4000, fadeMs = 400, paused = false }: RotatingTextOptions = {},
): { text: string; style: CSSProperties } {
  const [index, setIndex] = useState(() => Math.floor(Math.random() * texts.length));
  const [isVisible, setIsVisible] = useState(true);
  const count = texts.length;

  useEffect(() => {
    if (paused || count < 2) return;
    let fadeTimer: number | undefined;
    let changesLeft = count;
    const interval = window.setInterval(() => {
      if (--changesLeft === 0) window.clearInterval(interval);
      setIsVisible(false);
      fadeTimer = window.setTimeout(() => {
        setIndex((current) => (current + 1) % count);
        setIsVisible(true);
      }, fadeMs);
    }, intervalMs);
    return () => {
      window.clearInterval(interval);
      window.clearTimeout(fadeTimer);
      setIsVisible(true);
    };
  }, [count, intervalMs, fadeMs, paused]);

  return {
    text: texts[index % count] ?? '',
    style: { opacity: isVisible ? 1 : 0, transition: `opacity ${fadeMs}ms ease-in-out` },
  };
}
