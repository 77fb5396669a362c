import type { Film } from './mascotFilms';

/** How close to the end of a film its last picture may be, in seconds. */
const FRAME = 1 / 30;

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

  function show(film: Film): void {
    stop();
    const next = document.createElement('video');
    video = next;
    hasPainted = false;
    const start = film.from ?? 0;
    let frames = 0;

    function end(): void {
      if (next !== video || next.dataset.ended) return;
      next.dataset.ended = '';
      next.pause();
      onEnd(film);
    }

    function onFrame(_now: number, { mediaTime }: VideoFrameCallbackMetadata): void {
      if (next !== video) return;
      frames += 1;
      hasPainted ||= frames >= 2 && !next.seeking && hasPicture(next);
      // Every second one: more the desktop doesn't show, and each costs.
      if (hasPainted && frames % 2 === 0) paint(next);
      if (hasPainted && film.to !== undefined && mediaTime >= film.to - FRAME) {
        if (!film.isLoop) {
          end();
          return;
        }
        next.currentTime = start;
      }
      next.requestVideoFrameCallback(onFrame);
    }

    next.muted = true;
    next.loop = film.isLoop === true;
    next.preload = 'auto';
    next.addEventListener('loadedmetadata', () => {
      const wanted = film.skipped ? next.duration * film.skipped : start;
      if (wanted > 0) next.currentTime = Math.min(wanted, next.duration - 3 * FRAME);
      playWhileVisible();
    });
    next.addEventListener('ended', end);
    next.addEventListener('error', () => next === video && onFailure());
    next.requestVideoFrameCallback(onFrame);
    next.src = film.url;
  }

  function paint(source: HTMLVideoElement): void {
    if (!context) return;
    const size = Math.round(canvas.clientWidth * devicePixelRatio);
    // This also clears it.
    canvas.width = size;
    canvas.height = size;
    context.imageSmoothingQuality = 'medium';
    context.drawImage(source, 0, 0, size, size);
    canvas.dataset.painted = '';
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

const SAMPLE_SIZE = 32;
const sample = new OffscreenCanvas(SAMPLE_SIZE, SAMPLE_SIZE).getContext('2d', { willReadFrequently: true });

/**
 * On a busy machine the browser may report a frame of which nothing is there yet, or one that is still black all over. The
 * mascot himself never fills his square.
 */
function hasPicture(video: HTMLVideoElement): boolean {
  if (!sample) return true;
  sample.clearRect(0, 0, SAMPLE_SIZE, SAMPLE_SIZE);
  sample.drawImage(video, 0, 0, SAMPLE_SIZE, SAMPLE_SIZE);
  const { data } = sample.getImageData(0, 0, SAMPLE_SIZE, SAMPLE_SIZE);
  let visible = 0;
  let black = 0;
  for (let at = 0; at < data.length; at += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray(at, at + 4);
    if (alpha > 16) visible += 1;
    if (alpha > 200 && Math.max(red, green, blue) < 28) black += 1;
  }
  const all = SAMPLE_SIZE ** 2;
  return visible > all * 0.012 && (visible < all * 0.72 || black < all * 0.62);
}
