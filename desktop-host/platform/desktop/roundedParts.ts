import type { Rectangle } from '../platform';

/** Returns the rectangles that form an area with rounded corners. */
export function roundedParts(width: number, height: number, cornerRadius: number): Rectangle[] {
  const radius = Math.min(cornerRadius, Math.floor(width / 2), Math.floor(height / 2));
  const parts: Rectangle[] = [{ x: 0, y: radius, width, height: height - 2 * radius }];
  for (let row = 0; row < radius; row++) {
    const fromCentre = radius - row - 0.5;
    const inset = Math.round(radius - Math.sqrt(radius ** 2 - fromCentre ** 2));
    const line = { x: inset, width: width - 2 * inset, height: 1 };
    parts.push({ ...line, y: row }, { ...line, y: height - row - 1 });
  }
  return parts;
}
