import type { Events } from './platform';

/** Calls listeners by event name. A listener that throws is logged; the others still get the event. */
export class Emitter<Map extends Record<keyof Map, unknown[]>> implements Events<Map> {
  readonly #listeners: { [Name in keyof Map]?: Set<(...args: Map[Name]) => void> } = {};

  on<Name extends keyof Map>(name: Name, listener: (...args: Map[Name]) => void): () => void {
    // A separate wrapper for each call, so that a function can be added twice and removed once.
    const entry = (...args: Map[Name]) => listener(...args);
    this.#listeners[name] ??= new Set();
    const listeners = this.#listeners[name].add(entry);
    return () => listeners.delete(entry);
  }

  emit<Name extends keyof Map>(name: Name, ...args: Map[Name]): void {
    for (const listener of [...(this.#listeners[name] ?? [])]) {
      try {
        listener(...args);
      } catch (error) {
        console.error(`[platform] A listener of "${String(name)}" failed:`, error);
      }
    }
  }
}
