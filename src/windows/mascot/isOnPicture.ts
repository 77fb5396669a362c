const SAMPLE_SIZE = 128;
/** From 0 to 255. Fainter pixels don't look like a part of the mascot. */
const VISIBLE_ALPHA = 18;
const sample = new OffscreenCanvas(SAMPLE_SIZE, SAMPLE_SIZE).getContext('2d', { willReadFrequently: true });

/** Hit test by pixel: returns whether the mascot is visible at this point of the page, or right next to it. */
export function isOnPicture(stage: HTMLElement, point: { clientX: number; clientY: number }): boolean {
  const picture = stage.querySelector<HTMLCanvasElement>('[data-painted]') ?? stage.querySelector('img');
  if (!picture || !sample) return picture !== null;
  const { left, top, width, height } = stage.getBoundingClientRect();
  const toSample = (offset: number, length: number) =>
    Math.max(1, Math.min(Math.round((offset / length) * SAMPLE_SIZE), SAMPLE_SIZE - 2));
  const x = toSample(point.clientX - left, width);
  const y = toSample(point.clientY - top, height);
  sample.clearRect(0, 0, SAMPLE_SIZE, SAMPLE_SIZE);
  sample.drawImage(picture, 0, 0, SAMPLE_SIZE, SAMPLE_SIZE);
  const { data } = sample.getImageData(x - 1, y - 1, 3, 3);
  return data.some((value, index) => index % 4 === 3 && value >= VISIBLE_ALPHA);
}
