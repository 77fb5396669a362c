interface CallbackSlot<Args extends unknown[]> {
  /** Replaces the callback before it. The returned function removes this one, and leaves a later one alone. */
  install(callback: (...args: Args) => void): () => void;
  call(...args: Args): void;
}

/** Dependency inversion: for news that has exactly one receiver, in a layer above that registers itself. */
export function createCallbackSlot<Args extends unknown[]>(): CallbackSlot<Args> {
  let installed: ((...args: Args) => void) | null = null;
  return {
    install(callback) {
      installed = callback;
      return () => {
        if (installed === callback) installed = null;
      };
    },
    call(...args) {
      installed?.(...args);
    },
  };
}
