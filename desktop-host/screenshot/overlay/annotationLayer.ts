/*
 * Lets the user draw rectangles, write text and drag annotations over the selected region. Pointer
 * events replace the list of annotations instead of modifying it, so the undo and redo stacks can
 * simply keep earlier lists. `held`, `drawing` and `noteAt` describe the gesture or text in
 * progress, which `draw` and `commitText` turn into pixels or annotations. `open` has to come
 * first, because it sets the region and the size of the canvas.
 */
import type { AnnotationStyle } from '../../../common/annotationStyle';
import {
  annotationFont,
  drawAnnotations,
  hitTestAnnotation,
  rectBetween,
  type ScreenshotAnnotation,
  type SelectionRect,
} from '../../../common/annotations';
import { find, place } from './markup';

const MIN_RECT_SIDE = 2;
const HELD_OUTLINE = '#dfa055';
const TOOL_CURSORS = { rect: 'crosshair', text: 'text' };
/** The space between the edge of the text field and its text. */
const NOTE_PADDING = { x: 8, y: 1 };

interface Point {
  x: number;
  y: number;
}

type Annotations = readonly ScreenshotAnnotation[];

/** Creates the canvas over the selected region, on which the user draws annotations. */
export function createAnnotationLayer(style: Readonly<AnnotationStyle>, onChange: () => void) {
  const canvas = find<HTMLCanvasElement>('.marks');
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  const note = find<HTMLInputElement>('.note');
  let region: SelectionRect = { x: 0, y: 0, w: 0, h: 0 };
  let annotations: Annotations = [];
  let undoStack: Annotations[] = [];
  let redoStack: Annotations[] = [];
  let held: { index: number; grabbedAt: Point } | null = null;
  let drawing: { from: Point; to: Point } | null = null;
  /** The top left corner of the text in the open field. */
  let noteAt: Point | null = null;

  function draw(): void {
    // The unfinished rectangle is only painted. It joins the list, and can be undone, once it is
    // released.
    const live: Annotations = drawing ? [{ type: 'rect', ...rectBetween(drawing.from, drawing.to), ...style }] : [];
    context.clearRect(0, 0, region.w, region.h);
    drawAnnotations(
      context,
      [...annotations, ...live],
      region,
      held ? { index: held.index, outline: HELD_OUTLINE } : undefined,
    );
    onChange();
  }

  /** Changes the annotations in one step that can be undone. */
  function change(next: Annotations): void {
    undoStack.push(annotations);
    redoStack = [];
    annotations = next;
  }

  // Goes one step back or forward. If the list is B and the undo stack holds A, undoing makes A
  // current and puts B on the redo stack. An empty list is a valid step; only an empty stack ends
  // the journey.
  function travel(from: Annotations[], to: Annotations[]): void {
    const next = from.pop();
    if (!next) return;
    to.push(annotations);
    annotations = next;
    // The held index refers to the list that was just replaced.
    held = null;
    draw();
  }

  function press(event: PointerEvent): void {
    const point = { x: event.clientX, y: event.clientY };
    const wasWriting = noteAt !== null;
    // Before `commitText`, because the user doesn't mean to grab the text that it adds.
    const index = hitTestAnnotation(annotations, point);
    // Undefined if nothing was hit. The index stays valid after `commitText`, which only appends.
    const annotation = annotations[index];
    commitText();
    if (annotation) {
      // Each press can be undone separately, even if it doesn't move the annotation.
      change(annotations);
      held = { index, grabbedAt: { x: point.x - annotation.x, y: point.y - annotation.y } };
    } else if (style.activeTool === 'rect') {
      drawing = { from: point, to: point };
    } else if (style.activeTool === 'text' && !wasWriting) {
      // Otherwise the press would take the focus away from the field again.
      event.preventDefault();
      openNote(point);
      return;
    } else {
      return;
    }
    // Keeps moves and the release coming to the canvas when the pointer leaves it.
    canvas.setPointerCapture(event.pointerId);
    showCursor(point);
    draw();
  }

  function move(event: PointerEvent): void {
    const point = { x: event.clientX, y: event.clientY };
    if (held) {
      const { index, grabbedAt } = held;
      const moved = { x: point.x - grabbedAt.x, y: point.y - grabbedAt.y };
      // Adds no undo step, because `press` has already stored the list from before the drag. One
      // undo therefore reverts the whole drag.
      annotations = annotations.map((annotation, at) => (at === index ? { ...annotation, ...moved } : annotation));
      draw();
    } else if (drawing) {
      drawing.to = point;
      draw();
    }
    showCursor(point);
  }

  function release(event: PointerEvent): void {
    held = null;
    if (drawing) {
      const rect = rectBetween(drawing.from, drawing.to);
      drawing = null;
      const { color, thickness } = style;
      // Drops a mere click, which gives 0 × 0, and slivers: 2 × 50 is ignored, 3 × 3 is kept.
      const isMeant = rect.w > MIN_RECT_SIDE && rect.h > MIN_RECT_SIDE;
      if (isMeant) change([...annotations, { type: 'rect', ...rect, color, thickness }]);
    }
    showCursor({ x: event.clientX, y: event.clientY });
    draw();
  }

  function showCursor(point: Point): void {
    const tool = style.activeTool ? TOOL_CURSORS[style.activeTool] : 'default';
    if (held) canvas.style.cursor = 'grabbing';
    else canvas.style.cursor = !drawing && hitTestAnnotation(annotations, point) >= 0 ? 'grab' : tool;
  }

  function openNote(point: Point): void {
    const { fontSize } = style;
    // With a press at (100, 200) and font size 20, the field is placed at (92, 182), and its text
    // starts at (100, 183), directly at the pointer's x.
    const top = point.y - fontSize * 0.65 - 5;
    note.value = '';
    note.hidden = false;
    showNoteStyle();
    place(note, { x: point.x - NOTE_PADDING.x, y: top });
    noteAt = { x: point.x, y: top + NOTE_PADDING.y };
    note.focus();
  }

  /** Applies the current colour and size to the text that is being written. */
  function showNoteStyle(): void {
    note.style.color = style.color;
    note.style.fontSize = `${style.fontSize}px`;
  }

  function closeNote(): void {
    // Cleared before the field is hidden, because losing the focus can call `commitText`, which
    // must then find nothing to add.
    noteAt = null;
    note.hidden = true;
  }

  /** Adds the written text as an annotation, at exactly the same position. */
  function commitText(): void {
    const text = note.value.trim();
    const at = noteAt;
    if (!at) return;
    closeNote();
    if (!text) return;
    const { color, fontSize } = style;
    context.font = annotationFont(fontSize);
    const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = context.measureText(text);
    // Centres the font's box in a line of 1.2 times the font size and yields the baseline. With
    // size 20, top 183, ascent 18 and descent 5, that is 183 + (24 + 18 - 5) / 2 = 201.5. The font
    // has to be set before measuring.
    const y = at.y + (fontSize * 1.2 + above - below) / 2;
    change([...annotations, { type: 'text', text, x: at.x, y, color, fontSize }]);
    draw();
  }

  canvas.addEventListener('pointerdown', (event) => {
    event.stopPropagation();
    if (event.button === 0) press(event);
  });
  canvas.addEventListener('pointermove', move);
  canvas.addEventListener('pointerup', release);
  note.addEventListener('pointerdown', (event) => event.stopPropagation());
  note.addEventListener('blur', commitText);
  note.addEventListener('keydown', (event) => {
    event.stopPropagation();
    // While an input method is composing, Enter and Escape belong to it and must not close the
    // field.
    if (event.isComposing) return;
    if (event.key === 'Enter') commitText();
    else if (event.key === 'Escape') closeNote();
  });

  return {
    /** Opens an empty canvas over the region. */
    open(next: SelectionRect): void {
      region = next;
      canvas.hidden = false;
      place(canvas, region);
      canvas.style.width = `${region.w}px`;
      canvas.style.height = `${region.h}px`;
      // The canvas gets one pixel per device pixel: a region 300 wide at ratio 2 has 600. Setting
      // the size also resets the context, so the scale below doesn't accumulate when the canvas is
      // opened again.
      canvas.width = region.w * devicePixelRatio;
      canvas.height = region.h * devicePixelRatio;
      context.scale(devicePixelRatio, devicePixelRatio);
      draw();
    },

    discard(): void {
      // Closes without committing, so unfinished text is dropped along with the history.
      closeNote();
      [annotations, undoStack, redoStack, held, drawing] = [[], [], [], null, null];
      canvas.hidden = true;
      onChange();
    },

    press,
    commitText,
    showNoteStyle,
    getAnnotations: () => annotations,
    canUndo: () => undoStack.length > 0,
    canRedo: () => redoStack.length > 0,
    undo: () => travel(undoStack, redoStack),
    redo: () => travel(redoStack, undoStack),

    /** Removes the annotation that is being dragged. Returns false if there is none. */
    removeHeld(): boolean {
      if (!held) return false;
      const { index } = held;
      held = null;
      // The list stored here has the annotation where it was dragged to. The first undo brings it
      // back there, the second to where it was before the press.
      change(annotations.filter((_, at) => at !== index));
      draw();
      return true;
    },
  };
}
