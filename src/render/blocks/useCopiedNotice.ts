import { useCallback, useEffect, useRef, useState } from 'react';
import { t } from '../../i18n/translate';
import { announce } from '../../kit/announce';

/**
 * Returns whether something was copied a moment ago, a function that copies text, and one that only shows the notice.
 */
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
        announce(t('chat.action.copied'));
      } catch {
        // The page may not write to the clipboard at the moment. The button then keeps its label.
      }
    },
    [showCopied],
  );
  return [isCopied, copy, showCopied] as const;
}
