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
 * Plays one film after the other. The old one stays until the new one has painted a picture, so nobody sees a gap. While
 * the page is hidden everything stands still.
 */
export function createFilmPlayer(
  stage: HTMLElement,
  { onEnd, onFailure }: { onEnd(film: Film): void; onFailure(): void },
): FilmPlayer {
  let shown: HTMLVideoElement | undefined;
  let next: HTMLVideoElement | undefined;

  function show(film: Film): void {
    next?.remove();
    const video = document.createElement('video');
    next = video;
    const start = film.from ?? 0;
    let hasEnded = false;
    let frames = 0;

    function end(): void {
      if (hasEnded) return;
      hasEnded = true;
      video.pause();
      if (isCurrent()) onEnd(film);
    }
    const isCurrent = () => video === (next ?? shown);

    function onFrame(_now: number, { mediaTime }: VideoFrameCallbackMetadata): void {
      if (!video.isConnected) return;
      if (video === next) {
        frames += 1;
        if (frames < 2 || video.seeking || !hasPicture(video)) {
          video.requestVideoFrameCallback(onFrame);
          return;
        }
        shown?.remove();
        shown = video;
        video.dataset.painted = '';
        next = undefined;
      }
      if (film.to === undefined) return;
      if (mediaTime >= film.to - FRAME) {
        if (!film.isLoop) {
          end();
          return;
        }
        video.currentTime = start;
      }
      video.requestVideoFrameCallback(onFrame);
    }

    video.muted = true;
    video.disablePictureInPicture = true;
    video.loop = film.isLoop === true;
    video.preload = 'auto';
    video.addEventListener('loadedmetadata', () => {
      const wanted = film.skipped ? video.duration * film.skipped : start;
      if (wanted > 0) video.currentTime = Math.min(wanted, video.duration - 3 * FRAME);
      playWhileVisible();
    });
    video.addEventListener('ended', end);
    video.addEventListener('error', () => isCurrent() && onFailure());
    video.requestVideoFrameCallback(onFrame);
    video.src = film.url;
    // Below the old one, which hides it until it has something to show.
    stage.prepend(video);
  }

  function playWhileVisible(): void {
    const video = next ?? shown;
    if (!video || video.ended) return;
    // It may be removed or paused before it has begun.
    if (document.hidden) video.pause();
    else video.play().catch(() => {});
  }
  document.addEventListener('visibilitychange', playWhileVisible);

  return {
    show,
    played: () => (next || !shown?.duration ? 0 : shown.currentTime / shown.duration),
    stop() {
      document.removeEventListener('visibilitychange', playWhileVisible);
      next?.remove();
      shown?.remove();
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
