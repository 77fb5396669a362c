interface CallbackSlot<Args extends unknown[]> {
  /** Replaces the previous callback. Returns a function that removes this callback, but not a later one. */
  install(callback: (...args: Args) => void): () => void;
  call(...args: Args): void;
}

/** Dependency inversion: for events with exactly one receiver, a module in a layer above that registers itself. */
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
