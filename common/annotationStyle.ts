/** The tool and style of the next annotation. */
export interface AnnotationStyle {
  activeTool: 'rect' | 'text' | null;
  color: string;
  thickness: number;
  fontSize: number;
}

export const INITIAL_ANNOTATION_STYLE: Readonly<AnnotationStyle> = {
  activeTool: null,
  color: '#ff0000',
  thickness: 2,
  fontSize: 16,
};

export const COLORS = ['#ff0000', '#00b341', '#0066ff', '#ffd700', '#ffffff', '#000000'];
export const THICKNESSES = [2, 4, 6];
export const FONT_SIZES = [16, 20, 28, 36];

/** Returns how bright a colour such as "#ff0000" looks, from 0 to 1. */
export function colorLuminance(color: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16) / 255);
  return 0.299 * red + 0.587 * green + 0.114 * blue;
}
