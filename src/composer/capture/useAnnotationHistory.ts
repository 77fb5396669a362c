import { useState } from 'react';
import type { ScreenshotAnnotation } from '../../../common/annotations';

type Annotations = readonly ScreenshotAnnotation[];

const EMPTY: { past: Annotations[]; present: Annotations; future: Annotations[] } = {
  past: [],
  present: [],
  future: [],
};

/** The annotations of one selection, with undo and redo. */
export function useAnnotationHistory() {
  const [history, setHistory] = useState(EMPTY);
  return {
    annotations: history.present,
    canUndo: history.past.length > 0,
    canRedo: history.future.length > 0,
    /** Changes the annotations in a new undo step. */
    change: (next: (current: Annotations) => Annotations) =>
      setHistory(({ past, present }) => ({ past: [...past, present], present: next(present), future: [] })),
    /** Changes the annotations within the latest undo step, as during a drag. */
    adjust: (next: (current: Annotations) => Annotations) =>
      setHistory((current) => ({ ...current, present: next(current.present) })),
    undo: () =>
      setHistory((current) => {
        const previous = current.past.at(-1);
        if (!previous) return current;
        return { past: current.past.slice(0, -1), present: previous, future: [current.present, ...current.future] };
      }),
    redo: () =>
      setHistory((current) => {
        const [next, ...future] = current.future;
        return next ? { past: [...current.past, current.present], present: next, future } : current;
      }),
    clear: () => setHistory(EMPTY),
  };
}

export type AnnotationHistory = ReturnType<typeof useAnnotationHistory>;
