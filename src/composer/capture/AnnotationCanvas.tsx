import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import type { AnnotationStyle } from '../../../common/annotationStyle';
import {
  annotationFont,
  drawAnnotations,
  hitTestAnnotation,
  rectBetween,
  type ScreenshotAnnotation,
  type SelectionRect,
} from '../../../common/annotations';
import type { AnnotationHistory } from './useAnnotationHistory';

const MIN_RECT_SIDE = 3;
const TEXT_MAX_LENGTH = 200;

interface Point {
  x: number;
  y: number;
}

interface AnnotationCanvasProps {
  selection: SelectionRect;
  style: AnnotationStyle;
  history: AnnotationHistory;
}

/** The drawing surface over the selected part of the window. */
export function AnnotationCanvas({ selection, style, history }: AnnotationCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const [held, setHeld] = useState<{ index: number; grabbedAt: Point } | null>(null);
  const [drawing, setDrawing] = useState<{ from: Point; to: Point } | null>(null);
  const [textAnchor, setTextAnchor] = useState<Point | null>(null);
  const [isOverAnnotation, setIsOverAnnotation] = useState(false);
  const { activeTool, color, thickness, fontSize } = style;
  const { annotations } = history;

  useEffect(() => {
    const element = canvas.current;
    const context = element?.getContext('2d');
    if (!element || !context) return;
    element.width = selection.w * devicePixelRatio;
    element.height = selection.h * devicePixelRatio;
    context.scale(devicePixelRatio, devicePixelRatio);
    const live: ScreenshotAnnotation[] = drawing
      ? [{ type: 'rect', ...rectBetween(drawing.from, drawing.to), color, thickness }]
      : [];
    const outline = getComputedStyle(element).getPropertyValue('--ai-accent');
    drawAnnotations(context, [...annotations, ...live], selection, held ? { index: held.index, outline } : undefined);
  }, [selection, annotations, drawing, held, color, thickness]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `history` is a new object in every render
  useEffect(() => {
    if (!held) return;
    const onKeyDown = (event: globalThis.KeyboardEvent) => {
      if (event.key !== 'Delete' && event.key !== 'Backspace') return;
      event.preventDefault();
      history.change((current) => current.filter((_, index) => index !== held.index));
      setHeld(null);
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [held]);

  function press(event: PointerEvent) {
    event.stopPropagation();
    const point = { x: event.clientX, y: event.clientY };
    const index = hitTestAnnotation(annotations, point);
    const annotation = annotations[index];
    if (annotation) {
      // Starts a new undo step, even if the annotation isn't moved.
      history.change((current) => current);
      setHeld({ index, grabbedAt: { x: point.x - annotation.x, y: point.y - annotation.y } });
    } else if (activeTool === 'rect') {
      setDrawing({ from: point, to: point });
    } else if (activeTool === 'text' && !textAnchor) {
      // Otherwise the press would take the focus from the new text field.
      event.preventDefault();
      setTextAnchor(point);
      return;
    } else {
      return;
    }
    event.currentTarget.setPointerCapture(event.pointerId);
  }

  function move(event: PointerEvent) {
    const point = { x: event.clientX, y: event.clientY };
    if (held) {
      const x = point.x - held.grabbedAt.x;
      const y = point.y - held.grabbedAt.y;
      history.adjust((current) => current.map((it, index) => (index === held.index ? { ...it, x, y } : it)));
    } else if (drawing) {
      setDrawing({ ...drawing, to: point });
    } else {
      setIsOverAnnotation(hitTestAnnotation(annotations, point) >= 0);
    }
  }

  function release(event: PointerEvent) {
    setHeld(null);
    if (!drawing) return;
    setDrawing(null);
    // The last move may not be rendered yet.
    const rect = rectBetween(drawing.from, { x: event.clientX, y: event.clientY });
    if (rect.w <= MIN_RECT_SIDE || rect.h <= MIN_RECT_SIDE) return;
    history.change((current) => [...current, { type: 'rect', ...rect, color, thickness }]);
  }

  function commitTextInput(field: HTMLInputElement) {
    const text = field.value.trim();
    if (!textAnchor) return;
    setTextAnchor(null);
    const context = canvas.current?.getContext('2d');
    if (!text || !context) return;
    context.font = annotationFont(fontSize);
    // Keeps the text exactly where it was written.
    const { width, fontBoundingBoxAscent } = context.measureText(text);
    const x = textAnchor.x - width / 2;
    const y = lineTop(textAnchor, fontSize) + fontBoundingBoxAscent;
    history.change((current) => [...current, { type: 'text', text, x, y, color, fontSize }]);
  }

  function handleTextKey(event: KeyboardEvent<HTMLInputElement>) {
    event.stopPropagation();
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') commitTextInput(event.currentTarget);
    else if (event.key === 'Escape') setTextAnchor(null);
  }

  return (
    <>
      <canvas
        ref={canvas}
        className="qv-annotation-canvas"
        data-tool={isOverAnnotation ? 'move' : activeTool}
        style={{ left: selection.x, top: selection.y, width: selection.w, height: selection.h }}
        onPointerDown={press}
        onPointerMove={move}
        onPointerUp={release}
      />
      {textAnchor && (
        <input
          // biome-ignore lint/a11y/noAutofocus: the user has just asked for it
          autoFocus
          className="qv-annotation-text"
          maxLength={TEXT_MAX_LENGTH}
          style={{ left: textAnchor.x, top: lineTop(textAnchor, fontSize), color, font: annotationFont(fontSize) }}
          onPointerDown={(event) => event.stopPropagation()}
          onKeyDown={handleTextKey}
          onBlur={({ currentTarget }) => commitTextInput(currentTarget)}
        />
      )}
    </>
  );
}

/** Returns the top of a text field whose caret should be at the point. */
function lineTop({ y }: Point, fontSize: number): number {
  return y - fontSize * 0.65 - 4;
}
