import { decodeIcon } from './decodeIcon';
import type { PageTarget, PageTargets } from './pageTargets';
import type { WindowOptions } from './platform';
import type { AdoptedWindow, WindowSystem } from './windowSystem';

/**
 * Opens windows one at a time, so that the new page and the new native window are known to belong together. Only a
 * script can open a window without the browser's own controls, which is what the hidden opener pages are for.
 */
export class WindowOpener {
  #queue: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly targets: PageTargets,
    private readonly system: WindowSystem,
  ) {}

  /** Runs a task that makes the browser open a window of any kind, when no other is being opened. */
  inTurn<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = this.#queue.then(task);
    this.#queue = result.catch(() => {});
    return result;
  }

  async open(
    pageUrl: string,
    opener: PageTarget,
    options: WindowOptions,
    attach: (target: PageTarget) => Promise<void>,
  ): Promise<AdoptedWindow> {
    const openPage = async () => {
      const next = this.targets.next((info) => info.openerId === opener.id);
      opener.session.post('Runtime.evaluate', {
        expression: `void open(${JSON.stringify(pageUrl)}, '_blank', '${windowFeatures(options)}')`,
        userGesture: true,
      });
      const target = await next;
      await attach(target);
      return target;
    };
    const opened = await this.inTurn(() => this.system.adoptWindow(openPage, options));
    if (options.icon && opened.native.setIcon) {
      decodeIcon(opener.session, options.icon).then(
        (icon) => opened.native.setIcon?.(icon),
        (error) => console.warn('[platform] A window has no icon:', error),
      );
    }
    return opened;
  }
}

function windowFeatures({ x, y, width, height }: WindowOptions): string {
  const place = x !== undefined && y !== undefined ? `,left=${x},top=${y}` : '';
  return `popup,noopener,width=${width},height=${height}${place}`;
}
