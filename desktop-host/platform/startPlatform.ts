import type { Platform, PlatformOptions } from './platform';

/** Takes the single-instance lock and, when it got it, begins to start the browser. */
export function startPlatform(_options: PlatformOptions): Platform {
  throw new Error('startPlatform is not built yet');
}
