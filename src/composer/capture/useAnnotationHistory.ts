import { useState } from 'react';
import type { ScreenshotAnnotation } from '../../../common/annotations';

type Annotations = readonly ScreenshotAnnotation[];

const EMPTY: { past: Annotations[]; present: Annotations; future: Annotations[] } = {
  past: [],
  present: [],
  future: [],
};

/** The annotations of one selection, with every earlier state of them. */
export function useAnnotationHistory() {
  const [history, setHistory] = useState(EMPTY);
  return {
    annotations: history.present,
    canUndo: history.past.length > 0,
    canRedo: history.future.length > 0,
    /** One step that can be undone. */
    change: (next: (current: Annotations) => Annotations) =>
      setHistory(({ past, present }) => ({ past: [...past, present], present: next(present), future: [] })),
    /** Goes on with the latest step, as a drag does. */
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
