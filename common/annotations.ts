/** In CSS pixels of the window. */
export interface SelectionRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

export type ScreenshotAnnotation =
  | ({ type: 'rect'; color: string; thickness: number } & SelectionRect)
  /** `x` is the left end of the text, `y` its baseline. */
  | { type: 'text'; text: string; x: number; y: number; color: string; fontSize: number };

const ANNOTATION_FONT_FAMILY = "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, sans-serif";
const HIT_TOLERANCE = 8;
/** Rectangles smaller than this can be grabbed anywhere, larger ones only at their outline. */
const SMALL_RECT = 60;
const HELD_OUTLINE_GAP = 3;

export function annotationFont(fontSize: number): string {
  return `${fontSize}px ${ANNOTATION_FONT_FAMILY}`;
}

export function rectBetween(a: { x: number; y: number }, b: { x: number; y: number }): SelectionRect {
  return { x: Math.min(a.x, b.x), y: Math.min(a.y, b.y), w: Math.abs(a.x - b.x), h: Math.abs(a.y - b.y) };
}

/** Returns the index of the topmost annotation at a point, or -1. */
export function hitTestAnnotation(
  annotations: readonly ScreenshotAnnotation[],
  { x, y }: { x: number; y: number },
): number {
  return annotations.findLastIndex((annotation) => {
    if (annotation.type === 'text') return contains(boxOf(annotation), x, y);
    const tolerance = Math.max(HIT_TOLERANCE, annotation.thickness + 4);
    const isSmall = annotation.w < SMALL_RECT || annotation.h < SMALL_RECT;
    return contains(grow(annotation, tolerance), x, y) && (isSmall || !encloses(grow(annotation, -tolerance), x, y));
  });
}

/** Draws annotations relative to `origin`, the corner of the selection. The held one gets a dashed outline. */
export function drawAnnotations(
  context: CanvasRenderingContext2D,
  annotations: readonly ScreenshotAnnotation[],
  origin: { x: number; y: number },
  held?: { index: number; outline: string },
): void {
  context.save();
  context.translate(-origin.x, -origin.y);
  for (const annotation of annotations) {
    if (annotation.type === 'rect') {
      context.strokeStyle = annotation.color;
      context.lineWidth = annotation.thickness;
      context.strokeRect(annotation.x, annotation.y, annotation.w, annotation.h);
    } else {
      context.fillStyle = annotation.color;
      context.font = annotationFont(annotation.fontSize);
      context.fillText(annotation.text, annotation.x, annotation.y);
    }
  }
  const heldAnnotation = held && annotations[held.index];
  if (heldAnnotation) {
    const { x, y, w, h } = grow(boxOf(heldAnnotation), HELD_OUTLINE_GAP);
    context.strokeStyle = held.outline;
    context.lineWidth = 1.5;
    context.setLineDash([4, 3]);
    context.strokeRect(x, y, w, h);
  }
  context.restore();
}

/**
 * Returns the selected part of a screenshot of the window, with the annotations, in the screenshot's own resolution.
 */
export function composeScreenshot(
  snapshot: HTMLCanvasElement,
  { x, y, w, h }: SelectionRect,
  annotations: readonly ScreenshotAnnotation[],
): HTMLCanvasElement {
  const scaleX = snapshot.width / window.innerWidth;
  const scaleY = snapshot.height / window.innerHeight;
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(w * scaleX);
  canvas.height = Math.round(h * scaleY);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('The page gave no canvas for the screenshot');
  context.drawImage(snapshot, -Math.round(x * scaleX), -Math.round(y * scaleY));
  context.scale(scaleX, scaleY);
  drawAnnotations(context, annotations, { x, y });
  return canvas;
}

/** The size of a text is estimated. */
function boxOf(annotation: ScreenshotAnnotation): SelectionRect {
  if (annotation.type === 'rect') return annotation;
  const { text, x, y, fontSize } = annotation;
  return { x, y: y - fontSize * 1.2, w: text.length * fontSize * 0.6, h: fontSize * 1.2 };
}

function grow({ x, y, w, h }: SelectionRect, by: number): SelectionRect {
  return { x: x - by, y: y - by, w: w + 2 * by, h: h + 2 * by };
}

function contains(rect: SelectionRect, x: number, y: number): boolean {
  return x >= rect.x && x <= rect.x + rect.w && y >= rect.y && y <= rect.y + rect.h;
}

function encloses(rect: SelectionRect, x: number, y: number): boolean {
  return x > rect.x && x < rect.x + rect.w && y > rect.y && y < rect.y + rect.h;
}
