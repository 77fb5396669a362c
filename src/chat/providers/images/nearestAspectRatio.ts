/**
 * Returns the ratio, such as "16:9", that is closest to a size such as "1024x768", or undefined for any other text. The
 * distance is logarithmic, so that twice as wide is as far away as half as wide.
 */
export function nearestAspectRatio(size: string | undefined, ratios: readonly string[]): string | undefined {
  const [, width, height] = /^(\d+)x(\d+)$/.exec(size?.trim().toLowerCase() ?? '') ?? [];
  const wanted = Number(width) / Number(height);
  if (!(wanted > 0 && wanted < Infinity)) return undefined;

  const distance = (ratio: string) => {
    const [across = 1, down = 1] = ratio.split(':').map(Number);
    return Math.abs(Math.log(across / down / wanted));
  };
  return ratios.toSorted((a, b) => distance(a) - distance(b))[0];
}
