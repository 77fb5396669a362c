import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { INITIAL_ANNOTATION_STYLE } from '../../../common/annotationStyle';
import { composeScreenshot, rectBetween, type SelectionRect } from '../../../common/annotations';
import { latinKey } from '../../../common/latinKey';
import { downloadFile } from '../../render/message/downloadFile';
import { AnnotationCanvas } from './AnnotationCanvas';
import { AnnotationToolbar } from './AnnotationToolbar';
import { renderElementToCanvas } from './renderElementToCanvas';
import { ScreenshotLoupe } from './ScreenshotLoupe';
import { useAnnotationHistory } from './useAnnotationHistory';
import './ScreenshotOverlay.css';

const MIN_SELECTION_SIDE = 10;
const TOOLBAR_GAP = 12;
const TOOLBAR_HEIGHT = 80;

interface ScreenshotOverlayProps {
  onCapture: (file: File) => void;
  onCancel: () => void;
}

/**
 * Lets the user select and annotate a part of the app's own window. For browsers, where no host can capture the screen.
 */
export function ScreenshotOverlay({ onCapture, onCancel }: ScreenshotOverlayProps) {
  const [snapshot, setSnapshot] = useState<HTMLCanvasElement | null>(null);
  const [selection, setSelection] = useState<SelectionRect | null>(null);
  const [dragStart, setDragStart] = useState<{ x: number; y: number } | null>(null);
  const [pointer, setPointer] = useState<{ x: number; y: number } | null>(null);
  const [style, setStyle] = useState(INITIAL_ANNOTATION_STYLE);
  const pickedColor = useRef<string | null>(null);
  const history = useAnnotationHistory();
  const selected = dragStart ? null : selection;

  useEffect(() => {
    const page = document.getElementById('root') ?? document.body;
    const size = { width: window.innerWidth, height: window.innerHeight };
    // If this fails, the overlay still opens, but confirming cancels.
    renderElementToCanvas(page, { scale: window.devicePixelRatio || 1, ...size }).then(setSnapshot, () => {});
  }, []);

  function press(event: PointerEvent) {
    const point = { x: event.clientX, y: event.clientY };
    if (selected && isInside(selected, point)) return;
    history.clear();
    setStyle((current) => ({ ...current, activeTool: null }));
    setSelection(null);
    setDragStart(point);
    event.currentTarget.setPointerCapture(event.pointerId);
  }

  function move(event: PointerEvent) {
    const point = { x: event.clientX, y: event.clientY };
    setPointer(point);
    if (dragStart) setSelection(rectBetween(dragStart, point));
  }

  function release(event: PointerEvent) {
    if (!dragStart) return;
    setDragStart(null);
    const chosen = rectBetween(dragStart, { x: event.clientX, y: event.clientY });
    setSelection(Math.min(chosen.w, chosen.h) < MIN_SELECTION_SIDE ? null : chosen);
  }

  async function takePicture(): Promise<File | null> {
    if (!snapshot || !selected) return null;
    const canvas = composeScreenshot(snapshot, selected, history.annotations);
    const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    return blob && new File([blob], `screenshot-${Date.now()}.png`, { type: 'image/png' });
  }

  async function confirm() {
    if (!selected) return;
    const picture = await takePicture().catch(() => null);
    if (picture) onCapture(picture);
    else onCancel();
  }

  async function download() {
    const picture = await takePicture();
    if (picture) downloadFile(picture, picture.name, picture.type);
  }

  function toggleTool(tool: 'rect' | 'text') {
    setStyle((current) => ({ ...current, activeTool: current.activeTool === tool ? null : tool }));
  }

  useKeys((event) => {
    const key = latinKey(event).toLowerCase();
    const hasModifier = event.ctrlKey || event.metaKey;
    if (key === 'escape') {
      if (style.activeTool) setStyle({ ...style, activeTool: null });
      else onCancel();
    } else if (key === 'enter') void confirm();
    else if (hasModifier && key === 'c' && !selected && pickedColor.current) {
      // The browser may refuse this, but the colour is still visible.
      navigator.clipboard.writeText(pickedColor.current).catch(() => {});
    } else if (hasModifier && (key === 'y' || (key === 'z' && event.shiftKey))) history.redo();
    else if (hasModifier && key === 'z') history.undo();
    else if (!hasModifier && selected && key === 'r') toggleTool('rect');
    else if (!hasModifier && selected && key === 't') toggleTool('text');
    else return false;
    return true;
  });

  const toolbarTop = selected && selected.y + selected.h + TOOLBAR_GAP;
  return createPortal(
    <div
      className={selected ? 'qv-screenshot-overlay' : 'qv-screenshot-overlay is-selecting'}
      onPointerDown={press}
      onPointerMove={move}
      onPointerUp={release}
    >
      {selection && (
        <div
          className="qv-screenshot-selection"
          style={{ left: selection.x, top: selection.y, width: selection.w, height: selection.h }}
        >
          {dragStart && <span>{`${Math.round(selection.w)} × ${Math.round(selection.h)}`}</span>}
        </div>
      )}
      {selected && toolbarTop !== null && (
        <>
          <AnnotationCanvas selection={selected} style={style} history={history} />
          <AnnotationToolbar
            anchor={{
              x: selected.x + selected.w / 2,
              y: toolbarTop + TOOLBAR_HEIGHT > window.innerHeight ? selected.y - TOOLBAR_HEIGHT : toolbarTop,
            }}
            style={style}
            onStyleChange={(change) => setStyle({ ...style, ...change })}
            canUndo={history.canUndo}
            canRedo={history.canRedo}
            onUndo={history.undo}
            onRedo={history.redo}
            onDownload={download}
            onCancel={onCancel}
            onConfirm={confirm}
          />
        </>
      )}
      {!selected && pointer && (
        <ScreenshotLoupe
          snapshot={snapshot}
          pointer={pointer}
          onPick={(color) => {
            pickedColor.current = color;
          }}
        />
      )}
    </div>,
    document.body,
  );
}

function isInside({ x, y, w, h }: SelectionRect, point: { x: number; y: number }): boolean {
  return point.x >= x && point.x <= x + w && point.y >= y && point.y <= y + h;
}

/**
 * Handles the keys while the overlay is open. `handle` returns whether it used the key, which then reaches nothing
 * else.
 */
function useKeys(handle: (event: KeyboardEvent) => boolean) {
  const onKey = useEffectEvent(handle);
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const isTyping = document.activeElement?.matches('.qv-annotation-text');
      if (isTyping || !onKey(event)) return;
      event.preventDefault();
      event.stopPropagation();
    };
    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, []);
}
