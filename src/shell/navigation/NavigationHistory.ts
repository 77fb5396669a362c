import { type Route, routesEqual } from './routes';

export const NAVIGATION_HISTORY_LIMIT = 100;

interface NavigationSnapshot {
  current: Route;
  canNavigateBack: boolean;
  canNavigateForward: boolean;
}

/**
 * The pages that the user has visited, as in a browser: a new page replaces all that could be reached with "forward".
 */
export class NavigationHistory {
  #routes: Route[];
  #index = 0;
  #snapshot: NavigationSnapshot;
  readonly #listeners = new Set<() => void>();
  readonly #limit: number;

  constructor(start: Route, limit = NAVIGATION_HISTORY_LIMIT) {
    this.#routes = [start];
    this.#limit = Math.max(1, limit);
    this.#snapshot = { current: start, canNavigateBack: false, canNavigateForward: false };
  }

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  getSnapshot = (): NavigationSnapshot => this.#snapshot;

  /** Returns false if the route is already the current one. */
  capture(route: Route): boolean {
    if (routesEqual(route, this.#snapshot.current)) return false;
    const routes = [...this.#routes.slice(0, this.#index + 1), route].slice(-this.#limit);
    this.#update(routes, routes.length - 1);
    return true;
  }

  navigateBack(): Route | null {
    return this.#step(-1);
  }

  navigateForward(): Route | null {
    return this.#step(1);
  }

  /**
   * Call this if a route turned out to lead elsewhere. Merges equal neighbours, so that no step leaves the page
   * unchanged.
   */
  replaceCurrent(route: Route): void {
    const routes = this.#routes.with(this.#index, route);
    let index = this.#index;
    const isSame = (neighbour: Route | undefined) => neighbour !== undefined && routesEqual(neighbour, route);
    if (isSame(routes[index + 1])) routes.splice(index + 1, 1);
    if (isSame(routes[index - 1])) routes.splice(index--, 1);
    this.#update(routes, index);
  }

  #step(distance: 1 | -1): Route | null {
    const route = this.#routes[this.#index + distance];
    if (!route) return null;
    this.#update(this.#routes, this.#index + distance);
    return route;
  }

  #update(routes: Route[], index: number): void {
    this.#routes = routes;
    this.#index = index;
    this.#snapshot = {
      current: routes[index] ?? this.#snapshot.current,
      canNavigateBack: index > 0,
      canNavigateForward: index < routes.length - 1,
    };
    for (const notify of this.#listeners) notify();
  }
}
