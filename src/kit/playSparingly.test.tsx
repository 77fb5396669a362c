/*
 * Checks with real fades of 250 ms that `playSparingly` brings an animation to its end, and leaves
 * a cancelled one alone.
 */
import { expect, test } from 'vitest';
import { playSparingly } from './playSparingly';

test('a fade ends where it would have ended by itself, and one that was replaced does not begin again', async () => {
  const text = document.body.appendChild(document.createElement('p'));
  const fade = () => text.animate([{ opacity: 1 }, { opacity: 0 }], { duration: 250, fill: 'forwards' });
  const first = fade();
  playSparingly(text);
  await first.finished;
  expect(getComputedStyle(text).opacity).toBe('0');

  const replaced = fade();
  playSparingly(text);
  replaced.cancel();
  const last = fade();
  playSparingly(text);
  // Meanwhile the 100 ms timer of the cancelled fade ticks, and setting a time would revive it.
  await last.finished;
  expect(replaced.playState).toBe('idle');
});
