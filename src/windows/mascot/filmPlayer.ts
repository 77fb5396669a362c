import type { Film } from './mascotFilms';

/** In seconds. The films have twice as many pictures, but the desktop doesn't show more, and each costs. */
const PICTURE = 1 / 15;

export interface FilmPlayer {
  show(film: Film): void;
  /** How much of the video has been seen, from 0 to 1. */
  played(): number;
  stop(): void;
}

/**
 * Plays one film after the other. The last picture of the old one stays until the new one has something to show. While the
 * page is hidden everything stands still.
 *
 * The videos themselves are in no page: the browser keeps the screen from being locked as long as it sees one playing.
 */
export function createFilmPlayer(
  canvas: HTMLCanvasElement,
  { onEnd, onFailure }: { onEnd(film: Film): void; onFailure(): void },
): FilmPlayer {
  const context = canvas.getContext('2d');
  let video: HTMLVideoElement | undefined;
  let hasPainted = false;
  let isPainting = false;
  // For one picture after the other: each takes a megabyte.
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
    // Not with each picture of the video: the browser would draw the whole page anew for that.
    next.addEventListener('playing', () => {
      clearInterval(timer);
      timer = window.setInterval(showPicture, PICTURE * 1000);
    });
    next.addEventListener('pause', () => clearInterval(timer));
    next.src = film.url;
  }

  /** By a copy: the browser would keep each picture that is drawn from the video itself in memory for minutes. */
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
      // This also clears it.
      canvas.width = size;
      canvas.height = size;
      context.imageSmoothingQuality = 'medium';
      context.drawImage(copy, 0, 0, size, size);
      canvas.dataset.painted = '';
      hasPainted = true;
    } catch {
      // There is no picture yet. What stood there stays until the next one.
    } finally {
      isPainting = false;
    }
  }

  function playWhileVisible(): void {
    if (!video || video.ended) return;
    // It may be removed or paused before it has begun.
    if (document.hidden) video.pause();
    else video.play().catch(() => {});
  }
  document.addEventListener('visibilitychange', playWhileVisible);

  /** Without its source a video gives back its memory at once. */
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
 * On a busy machine the browser may report a frame of which nothing is there yet, or one that is still black all over. The
 * mascot himself never fills his square.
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
