/*
 * Listens for scrolling on a container and on the code blocks in it, and sets a class that a timer
 * takes away again. A mutation observer starts and stops listening as code blocks come and go, and
 * the cleanup undoes all of it through the same `unwatch`.
 */
import { type RefObject, useEffect, useRef } from 'react';

const SCROLLING_CLASS = 'is-scrolling';
const CODE_SELECTOR = 'pre, code';

/**
 * Adds the class `is-scrolling` to a container, and to each code block inside it, while it scrolls. With the class
 * `scrollbar-autohide`, their scroll bars are visible only then.
 */
export function useScrollingClass<T extends HTMLElement = HTMLDivElement>(
  container?: RefObject<T | null>,
  timeoutMs = 500,
): RefObject<T | null> {
  const ownRef = useRef<T>(null);
  const ref = container ?? ownRef;

  useEffect(() => {
    const root = ref.current;
    if (!root) return;
    // Its keys are the watched elements. The value stays undefined until an element first scrolls,
    // so `has` tells whether it is watched, not `get`.
    const removalTimers = new Map<Element, number | undefined>();

    const onScroll = (event: Event) => {
      const element = event.currentTarget as Element;
      element.classList.add(SCROLLING_CLASS);
      // Each event restarts the wait: with 500 ms, scroll events at 0 and 300 ms remove the class
      // at 800 ms.
      window.clearTimeout(removalTimers.get(element));
      const timer = window.setTimeout(() => element.classList.remove(SCROLLING_CLASS), timeoutMs);
      removalTimers.set(element, timer);
    };
    const watch = (element: Element) => {
      if (removalTimers.has(element)) return;
      removalTimers.set(element, undefined);
      element.addEventListener('scroll', onScroll, { passive: true });
    };
    const unwatch = (element: Element) => {
      window.clearTimeout(removalTimers.get(element));
      removalTimers.delete(element);
      element.removeEventListener('scroll', onScroll);
      element.classList.remove(SCROLLING_CLASS);
    };

    watch(root);
    root.querySelectorAll(CODE_SELECTOR).forEach(watch);
    const observer = new MutationObserver((records) => {
      for (const record of records) {
        for (const node of record.removedNodes) codeElementsOf(node).forEach(unwatch);
        for (const node of record.addedNodes) {
          // Records tell of past changes, but the tree is read as it is now. A node that has left
          // the root since must not be watched.
          if (root.contains(node)) codeElementsOf(node).forEach(watch);
        }
      }
    });
    observer.observe(root, { childList: true, subtree: true });

    return () => {
      observer.disconnect();
      [...removalTimers.keys()].forEach(unwatch);
    };
  }, [ref, timeoutMs]);

  return ref;
}

function codeElementsOf(node: Node): Element[] {
  if (!(node instanceof Element)) return [];
  const inside = [...node.querySelectorAll(CODE_SELECTOR)];
  return node.matches(CODE_SELECTOR) ? [node, ...inside] : inside;
}
