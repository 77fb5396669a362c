import type { Film } from './mascotFilms';

/**
 * Seconds between two drawn frames. The films have twice as many, but the desktop doesn't show more, and each costs.
 */
const PICTURE = 1 / 15;

export interface FilmPlayer {
  show(film: Film): void;
  /** How much of the video has played, from 0 to 1. */
  played(): number;
  stop(): void;
}

/**
 * Plays one film at a time on a canvas. The last frame of a film stays until the next film has one to show. Pauses
 * while the page is hidden.
 * The video elements aren't in the page: the browser keeps the screen from locking while it sees a video playing.
 */
export function createFilmPlayer(
  canvas: HTMLCanvasElement,
  { onEnd, onFailure }: { onEnd(film: Film): void; onFailure(): void },
): FilmPlayer {
  const context = canvas.getContext('2d');
  let video: HTMLVideoElement | undefined;
  let hasPainted = false;
  let isPainting = false;
  // Reused for each frame, because one takes a megabyte.
  let pixels = new ImageData(1, 1);
  const copy = new OffscreenCanvas(1, 1);
  const copyContext = copy.getContext('2d', { willReadFrequently: true });

  function show(film: Film): void {
    stop();
    const next = document.createElement('video');
    video = next;
    hasPainted = false;
    const start = film.from ?? 0;
    let timer: number | undefined;

    function end(): void {
      if (next !== video || next.dataset.ended) return;
      next.dataset.ended = '';
      next.pause();
      onEnd(film);
    }

    function showPicture(): void {
      if (next !== video) {
        clearInterval(timer);
        return;
      }
      if (!next.seeking && !isPainting) void paint(next);
      if (!hasPainted || film.to === undefined || next.currentTime < film.to - PICTURE) return;
      if (film.isLoop) next.currentTime = start;
      else end();
    }

    next.muted = true;
    next.loop = film.isLoop === true;
    next.preload = 'auto';
    next.addEventListener('loadedmetadata', () => {
      const wanted = film.skipped ? next.duration * film.skipped : start;
      if (wanted > 0) next.currentTime = Math.min(wanted, next.duration - 2 * PICTURE);
      playWhileVisible();
    });
    next.addEventListener('ended', end);
    next.addEventListener('error', () => next === video && onFailure());
    // A timer, not a callback for each frame of the video: for that, the browser would redraw the whole page each time.
    next.addEventListener('playing', () => {
      clearInterval(timer);
      timer = window.setInterval(showPicture, PICTURE * 1000);
    });
    next.addEventListener('pause', () => clearInterval(timer));
    next.src = film.url;
  }

  /** Draws through a copy: the browser keeps frames that are drawn directly from a video in memory for minutes. */
  async function paint(source: HTMLVideoElement): Promise<void> {
    isPainting = true;
    try {
      const frame = new VideoFrame(source);
      const { width, height } = frame.visibleRect ?? pixels;
      if (pixels.width !== width || pixels.height !== height) {
        pixels = new ImageData(width, height);
        Object.assign(copy, { width, height });
      }
      await frame.copyTo(pixels.data, { format: 'RGBA' }).finally(() => frame.close());
      if (!context || source !== video || !(hasPainted || hasPicture(pixels))) return;
      copyContext?.putImageData(pixels, 0, 0);
      const size = Math.round(canvas.clientWidth * devicePixelRatio);
      // Setting the size also clears the canvas.
      canvas.width = size;
      canvas.height = size;
      context.imageSmoothingQuality = 'medium';
      context.drawImage(copy, 0, 0, size, size);
      canvas.dataset.painted = '';
      hasPainted = true;
    } catch {
      // The video has no frame yet. The canvas keeps its content until the next one.
    } finally {
      isPainting = false;
    }
  }

  function playWhileVisible(): void {
    if (!video || video.ended) return;
    // `play` rejects if the video is removed or paused before it has started.
    if (document.hidden) video.pause();
    else video.play().catch(() => {});
  }
  document.addEventListener('visibilitychange', playWhileVisible);

  /** Removes the source, so that the video frees its memory at once. */
  function stop(): void {
    const last = video;
    video = undefined;
    last?.pause();
    last?.removeAttribute('src');
    last?.load();
  }

  return {
    show,
    played: () => (hasPainted && video?.duration ? video.currentTime / video.duration : 0),
    stop() {
      document.removeEventListener('visibilitychange', playWhileVisible);
      stop();
      delete canvas.dataset.painted;
    },
  };
}

const SAMPLES = 32;

/**
 * Returns whether a frame shows the mascot, which never fills its square. On a busy machine the browser may deliver an
 * empty frame, or one that is all black.
 */
function hasPicture({ data, width, height }: ImageData): boolean {
  let visible = 0;
  let black = 0;
  for (let sample = 0; sample < SAMPLES ** 2; sample += 1) {
    const x = Math.floor((((sample % SAMPLES) + 0.5) / SAMPLES) * width);
    const y = Math.floor(((Math.floor(sample / SAMPLES) + 0.5) / SAMPLES) * height);
    const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray((y * width + x) * 4);
    if (alpha > 16) visible += 1;
    if (alpha > 200 && Math.max(red, green, blue) < 28) black += 1;
  }
  const all = SAMPLES ** 2;
  return visible > all * 0.012 && (visible < all * 0.72 || black < all * 0.62);
}
