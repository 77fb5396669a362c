import { useEffect, useState } from 'react';
import frame1 from './frames/frame_1.png';
import frame2 from './frames/frame_2.png';
import frame3 from './frames/frame_3.png';
import frame4 from './frames/frame_4.png';
import frame5 from './frames/frame_5.png';
import frame6 from './frames/frame_6.png';

const FRAMES = [frame1, frame2, frame3, frame4, frame5, frame6, frame5, frame4, frame3, frame2];
const FRAME_MS = 500 / 3;

/** The mascot looks about as long as the user is here. */
export function ThinkingAnimation() {
  const [step, setStep] = useState(0);

  useEffect(() => {
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    let timer: number | undefined;
    const rest = () => clearInterval(timer);
    function play() {
      rest();
      if (!isStill && document.hasFocus()) timer = window.setInterval(() => setStep((last) => last + 1), FRAME_MS);
    }
    play();
    window.addEventListener('focus', play);
    window.addEventListener('blur', rest);
    return () => {
      rest();
      window.removeEventListener('focus', play);
      window.removeEventListener('blur', rest);
    };
  }, []);

  return <img className="qv-quick-ask-mascot" src={FRAMES[step % FRAMES.length]} alt="Thinking zibbo" />;
}
