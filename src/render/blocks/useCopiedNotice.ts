import { useCallback, useEffect, useRef, useState } from 'react';

/** Copies a text, and says so for a moment when it worked. */
export function useCopiedNotice(durationMs = 1500) {
  const [isCopied, setIsCopied] = useState(false);
  const timer = useRef<number | undefined>(undefined);
  useEffect(() => () => window.clearTimeout(timer.current), []);

  const showCopied = useCallback(() => {
    setIsCopied(true);
    window.clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setIsCopied(false), durationMs);
  }, [durationMs]);

  const copy = useCallback(
    async (text: string) => {
      try {
        await navigator.clipboard.writeText(text);
        showCopied();
      } catch {
        // The page may not write to the clipboard now; the button then keeps its name.
      }
    },
    [showCopied],
  );
  return [isCopied, copy, showCopied] as const;
}
