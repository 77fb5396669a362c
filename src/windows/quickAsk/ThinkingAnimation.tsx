/*
 * Counts steps on an interval and draws the frame at the remainder: step 12 of ten gives index 2,
 * `frame3`.
 */
import { useEffect, useState } from 'react';
import frame1 from './frames/frame_1.png';
import frame2 from './frames/frame_2.png';
import frame3 from './frames/frame_3.png';
import frame4 from './frames/frame_4.png';
import frame5 from './frames/frame_5.png';
import frame6 from './frames/frame_6.png';

/**
 * Forth and back. The first and last frames occur once, or they would stay for two steps when the
 * direction turns.
 */
const FRAMES = [frame1, frame2, frame3, frame4, frame5, frame6, frame5, frame4, frame3, frame2];
/**
 * About 167 ms, so a round of ten steps takes about 1.7 seconds.
 */
const FRAME_MS = 500 / 3;

/** The mascot looking around. Pauses while the window is hidden, and doesn't move with reduced motion. */
export function ThinkingAnimation() {
  const [step, setStep] = useState(0);

  useEffect(() => {
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
    let timer: number | undefined;
    function playWhileVisible() {
      // Two intervals at once would double the speed, and only the last could be stopped.
      clearInterval(timer);
      if (!document.hidden) timer = window.setInterval(() => setStep((last) => last + 1), FRAME_MS);
    }
    playWhileVisible();
    document.addEventListener('visibilitychange', playWhileVisible);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', playWhileVisible);
    };
  }, []);

  return <img className="qv-quick-ask-mascot" src={FRAMES[step % FRAMES.length]} alt="Thinking zibbo" />;
}
