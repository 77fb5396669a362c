/** What the next annotation will be. */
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
