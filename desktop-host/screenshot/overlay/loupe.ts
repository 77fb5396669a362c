/*
 * Magnifies a small square of the screenshot around the pointer and reads back the colour in its
 * middle. Each `show` with a point redraws the glass, stores the colour in `currentHexColor` and
 * moves the loupe; `copyColor` later writes that stored colour to the clipboard. The elements are
 * looked up on creation, so the markup must already be in the document.
 */
import { find, place } from './markup';

const LOUPE_SIZE = 120;
const LOUPE_ZOOM = 4;
const LOUPE_OFFSET = 20;
const COPIED_MS = 1200;

/** Creates the loupe: the enlarged pixels around the pointer, with the position and the colour of the middle one. */
export function createLoupe(picture: HTMLCanvasElement) {
  const loupe = find('.loupe');
  const glass = find<HTMLCanvasElement>('.glass canvas');
  const [hint, copied] = [find('.hint'), find('.copied')];
  const size = LOUPE_SIZE * devicePixelRatio;
  glass.width = size;
  glass.height = size;
  const context = glass.getContext('2d', { willReadFrequently: true });
  let currentHexColor = '#000000';
  let copiedTimer = 0;

  function showCopied(isCopied: boolean): void {
    hint.hidden = isCopied;
    copied.hidden = !isCopied;
  }

  return {
    /** Hides the loupe if `pointer` is null. */
    show(pointer: { x: number; y: number } | null): void {
      loupe.hidden = !pointer;
      if (!pointer || !context) return;
      const { x, y } = pointer;
      // The pointer is in CSS pixels, the picture in its own. A picture 3840 wide in a window 1920
      // wide gives a scale of 2, so the glass shows 120 / 4 * 2 = 60 picture pixels across.
      const [scaleX, scaleY] = [picture.width / innerWidth, picture.height / innerHeight];
      const [width, height] = [(LOUPE_SIZE / LOUPE_ZOOM) * scaleX, (LOUPE_SIZE / LOUPE_ZOOM) * scaleY];
      context.clearRect(0, 0, size, size);
      // Without smoothing, the middle sample is the colour of one picture pixel, not a blend with
      // its neighbours.
      context.imageSmoothingEnabled = false;
      context.drawImage(picture, x * scaleX - width / 2, y * scaleY - height / 2, width, height, 0, 0, size, size);
      const [red, green, blue] = context.getImageData(size / 2, size / 2, 1, 1).data;
      currentHexColor =
        `#${[red, green, blue].map((part = 0) => part.toString(16).padStart(2, '0')).join('')}`.toUpperCase();

      find('.place').textContent = `${Math.round(x)}, ${Math.round(y)}`;
      find('.hex').textContent = currentHexColor;
      find('.loupe i').style.background = currentHexColor;
      // Flips to the other side near an edge: in a window 1000 wide, x = 900 gives 1060, so the
      // loupe goes to 750.
      place(loupe, {
        x: x + LOUPE_OFFSET + LOUPE_SIZE + 20 > innerWidth ? x - LOUPE_OFFSET - LOUPE_SIZE - 10 : x + LOUPE_OFFSET,
        y:
          y + loupe.offsetHeight + LOUPE_OFFSET > innerHeight
            ? y - loupe.offsetHeight - LOUPE_OFFSET
            : y + LOUPE_OFFSET,
      });
    },

    async copyColor(): Promise<void> {
      try {
        await navigator.clipboard.writeText(currentHexColor);
      } catch {
        return; // the user can still read the colour
      }
      showCopied(true);
      // Otherwise the timer of an earlier copy would hide the new message too soon.
      clearTimeout(copiedTimer);
      copiedTimer = window.setTimeout(showCopied, COPIED_MS, false);
    },
  };
}
