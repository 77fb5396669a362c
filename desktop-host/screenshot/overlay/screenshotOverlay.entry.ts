/*
 * Draws the screenshot, lets the user drag out a region, passes presses inside it to the
 * annotation layer and sends the result to the host. Pointer events lead from no region through
 * `dragStart` to `region`, and keys and toolbar buttons share the commands in `run`. `style` is
 * one object that the layer and the toolbar both receive, so it has to be changed in place, never
 * replaced. Once `isFinished` is set, presses, moves and commands are ignored. The markup must be
 * inserted before the elements are looked up and the loupe, layer and toolbar are created.
 */
import { type AnnotationStyle, INITIAL_ANNOTATION_STYLE } from '../../../common/annotationStyle';
import { composeScreenshot, rectBetween, type SelectionRect } from '../../../common/annotations';
import type { ScreenshotBridge } from '../../../common/bridge/bridgeTypes';
import { isBrowserKey } from '../../../common/isBrowserKey';
import { latinKey } from '../../../common/latinKey';
import { createAnnotationLayer } from './annotationLayer';
import { createLoupe } from './loupe';
import { find, MARKUP, place } from './markup';
import { createToolbar, type ToolbarAction } from './toolbar';
import './overlay.css';

// The page that covers the screen with a screenshot. The user selects a region, annotates it and confirms.

const MIN_REGION_SIDE = 10;
/** Outside the window, so that the frame's shadow dims the whole screenshot. */
const NOWHERE: SelectionRect = { x: -10, y: -10, w: 0, h: 0 };

const host = window.screenshotAPI as ScreenshotBridge;
document.body.innerHTML = MARKUP;
const picture = find<HTMLCanvasElement>('.picture');
const frame = find('.region');
const sizeLabel = find('.size');

/**
 * A copy, because the toolbar writes into this object and the imported default should keep its
 * values.
 */
const style: AnnotationStyle = { ...INITIAL_ANNOTATION_STYLE };
let region: SelectionRect | null = null;
let dragStart: { x: number; y: number } | null = null;
let isFinished = false;

const loupe = createLoupe(picture);
/**
 * The callback uses `layer` and `toolbar`, which don't exist yet at this point. It may run only
 * after both are assigned; an earlier call would throw a ReferenceError. The first state of the
 * buttons is therefore set separately below.
 */
const layer = createAnnotationLayer(style, () => toolbar.enable(layer.canUndo(), layer.canRedo()));
const toolbar = createToolbar(style, { action: run, styleChange: () => layer.showNoteStyle() });
toolbar.enable(false, false);
showFrame(NOWHERE);
find('.hint').textContent = `Press ${process.platform === 'darwin' ? '⌘+C' : 'Ctrl+C'} to copy color`;

host.onScreenshotData((address) => {
  const image = new Image();
  image.onload = () => {
    // Setting the size clears a canvas, so it comes before the drawing. The canvas takes the
    // image's own pixel count, from which the loupe works out its scale.
    picture.width = image.naturalWidth;
    picture.height = image.naturalHeight;
    picture.getContext('2d')?.drawImage(image, 0, 0);
    // The host waits for the first paint.
    document.body.hidden = false;
  };
  image.src = address;
});

// The two texts of the loupe are taken out here, and the rest goes to the toolbar. A missing or
// empty text leaves the built-in one in place.
host.onScreenshotLabels(({ copyColorHint, copied, ...labels }) => {
  toolbar.setLabels(labels);
  if (copyColorHint) find('.hint').textContent = copyColorHint;
  if (copied) find('.copied').textContent = copied;
});

const notice = find('.notice');
host.onSaveFailed((text) => {
  find('.notice span').textContent = text;
  notice.hidden = false;
});
for (const type of ['pointerdown', 'keydown'] as const) {
  // The capture phase comes before the toolbar stops its `pointerdown` events, so a press on a
  // button also dismisses the notice.
  window.addEventListener(type, () => (notice.hidden = true), { capture: true });
}

function showFrame({ x, y, w, h }: SelectionRect): void {
  place(frame, { x, y });
  frame.style.width = `${w}px`;
  frame.style.height = `${h}px`;
}

function discardRegion(): void {
  region = null;
  // Commits a text that is still being written, so it has to come before `layer.discard()`. In the
  // other order, the text would be committed to a layer that was already discarded.
  setTool(null);
  toolbar.close();
  layer.discard();
  showFrame(NOWHERE);
  document.body.style.cursor = '';
}

document.body.addEventListener('pointerdown', (event) => {
  if (isFinished || event.button !== 0) return;
  toolbar.closeMenu();
  const point = { x: event.clientX, y: event.clientY };
  // With an active tool, a press that arrives here only finishes the text. It doesn't throw away
  // the region, even if it is outside.
  if (region && style.activeTool) {
    layer.commitText();
    return;
  }
  if (region && isInside(region, point)) {
    layer.press(event);
    return;
  }
  discardRegion();
  dragStart = point;
  // The body keeps receiving the moves and the release when the drag leaves the window. Without
  // this, `dragStart` could stay set after the button is up.
  document.body.setPointerCapture(event.pointerId);
});

document.body.addEventListener('pointermove', (event) => {
  // The loupe follows the pointer before and during the drag, and rests as soon as a region
  // exists.
  if (isFinished || region) return;
  const point = pointOnScreen(event);
  loupe.show(point);
  if (!dragStart) return;
  const dragged = rectBetween(dragStart, point);
  showFrame(dragged);
  sizeLabel.hidden = false;
  sizeLabel.textContent = `${Math.round(dragged.w)} × ${Math.round(dragged.h)}`;
});

document.body.addEventListener('pointerup', (event) => {
  if (!dragStart) return;
  const dragged = rectBetween(dragStart, pointOnScreen(event));
  // Cleared before the size check, so that a drag that is too small ends as well. One of 40 × 9 is
  // dropped because a single side under 10 is enough, and `region` stays null for the next
  // attempt.
  dragStart = null;
  sizeLabel.hidden = true;
  if (dragged.w < MIN_REGION_SIDE || dragged.h < MIN_REGION_SIDE) {
    showFrame(NOWHERE);
    return;
  }
  region = dragged;
  loupe.show(null);
  layer.open(region);
  toolbar.open(region);
  document.body.style.cursor = 'default';
});

/**
 * Keeps the pointer inside the screenshot. A drag can continue onto the next display, and the window can be a fraction
 * of a pixel larger than its display.
 */
function pointOnScreen({ clientX, clientY }: PointerEvent): { x: number; y: number } {
  return {
    x: Math.max(0, Math.min(clientX, innerWidth, screen.width)),
    y: Math.max(0, Math.min(clientY, innerHeight, screen.height)),
  };
}

// The browser's menu would cover the screenshot and offer to print it. Only text fields need it, for pasting.
document.addEventListener('contextmenu', (event) => {
  if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
});

window.addEventListener('keydown', (event) => {
  // Enter presses the focused button instead.
  if (event.key === 'Enter' && event.target instanceof HTMLButtonElement) return;
  // Escape is suppressed even when `runKey` returns false, as it does once the overlay has
  // finished.
  if (runKey(event) || event.key === 'Escape') event.preventDefault();
});

// Captures the event, because the text field doesn't pass it on.
window.addEventListener(
  'keydown',
  (event) => {
    if (isBrowserKey(event, event.target instanceof HTMLInputElement)) event.preventDefault();
  },
  { capture: true },
);

/** Runs the command of a key. Returns false if the key has none at the moment. */
function runKey(event: KeyboardEvent): boolean {
  if (isFinished) return false;
  const { ctrlKey, metaKey, shiftKey } = event;
  const key = latinKey(event);
  const hasModifier = ctrlKey || metaKey;
  // Shift or Caps Lock can turn the letter into a capital, as in Ctrl+Shift+Z. The plain tool keys
  // below compare `key` instead, so a capital R or T selects nothing.
  const letter = key.toLowerCase();
  if (key === 'Escape') {
    // Escape goes back one step at a time: the first press leaves the tool, the next one cancels
    // the screenshot.
    if (style.activeTool) setTool(null);
    else run('cancel');
  } else if (!region) {
    // Without a region, copying the colour is the only command besides Escape. The branches after
    // this one can rely on a region.
    if (!hasModifier || letter !== 'c') return false;
    // Not awaited: `copyColor` handles a refused clipboard itself.
    void loupe.copyColor();
  } else if (hasModifier && letter === 'z') run(shiftKey ? 'redo' : 'undo');
  else if (ctrlKey && letter === 'y') run('redo');
  else if (key === 'r' && !hasModifier) run('rect');
  else if (key === 't' && !hasModifier) run('text');
  else if (key === 'Enter' && !style.activeTool) run('confirm');
  else return (key === 'Delete' || key === 'Backspace') && layer.removeHeld();
  return true;
}

function setTool(tool: AnnotationStyle['activeTool']): void {
  // The text is committed while its own tool is still active. `showTool` comes last because it
  // reads the new value from `style`.
  layer.commitText();
  style.activeTool = tool;
  toolbar.showTool();
}

function run(action: ToolbarAction): void {
  if (isFinished) return;
  switch (action) {
    case 'rect':
    case 'text':
      // Choosing the active tool again switches it off.
      setTool(style.activeTool === action ? null : action);
      break;
    case 'undo':
      layer.undo();
      break;
    case 'redo':
      layer.redo();
      break;
    case 'download':
      // A text that is still being written becomes an annotation first, or the image would lack
      // it. The overlay stays open after a download, unlike after confirming.
      layer.commitText();
      if (region) host.downloadScreenshot(composeImage(region));
      break;
    case 'cancel':
      isFinished = true;
      host.sendSelection({ cancelled: true });
      break;
    case 'confirm':
      layer.commitText();
      // Returns before `isFinished` is set, so the overlay remains usable when there is nothing to
      // confirm.
      if (!region) return;
      isFinished = true;
      // The host has the whole screenshot, so it needs no image of a region without annotations.
      host.sendSelection(layer.getAnnotations().length > 0 ? { dataUrl: composeImage(region) } : region);
      break;
    default:
      action satisfies never;
  }
}

function composeImage(part: SelectionRect): string {
  return composeScreenshot(picture, part, layer.getAnnotations()).toDataURL('image/png');
}

function isInside({ x, y, w, h }: SelectionRect, point: { x: number; y: number }): boolean {
  // The edges count as inside: with x = 100 and w = 50, both 100 and 150 match.
  return point.x >= x && point.x <= x + w && point.y >= y && point.y <= y + h;
}
