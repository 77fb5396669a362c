import type { DevToolsSession } from './devTools';
import type { PageFrame } from './platform';
import { toHostUrl } from './schemeUrls';

interface Frame extends PageFrame {
  url: string;
}

/** A script context of one document. `uniqueId` is never reused, so a late response can't reach the next document. */
interface ScriptContext {
  uniqueId: string;
  frame: Frame;
}

/** The frames of one page and the script contexts that run in them, as the browser reports them. */
export class FrameTree {
  readonly main: Frame = { parent: null, url: '' };
  mainContextId: string | undefined;
  readonly #frames = new Map<string, Frame>();
  readonly #contexts = new Map<number, ScriptContext>();

  follow(session: DevToolsSession, mainFrameId: string): void {
    this.#frames.set(mainFrameId, this.main);

    session.on('Page.frameAttached', ({ frameId, parentFrameId }) => {
      const parent = this.#frames.get(parentFrameId) ?? this.main;
      this.#frames.set(frameId, { parent, url: 'about:blank' });
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      this.#setUrl(frame.id, frame.url + (frame.urlFragment ?? ''));
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => this.#setUrl(frameId, url));
    session.on('Page.frameDetached', ({ frameId, reason }) => {
      if (reason === 'remove') this.#frames.delete(frameId); // a "swap" only moves it to another process
    });

    session.on('Runtime.executionContextCreated', ({ context }) => {
      const frame = this.#frames.get(context.auxData?.frameId);
      if (!frame) return;
      this.#contexts.set(context.id, { uniqueId: context.uniqueId, frame });
      if (frame === this.main && context.auxData.isDefault) this.mainContextId = context.uniqueId;
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      this.#contexts.delete(executionContextId);
    });
    session.on('Runtime.executionContextsCleared', () => {
      this.#contexts.clear();
      this.mainContextId = undefined;
    });
  }

  contextOf(executionContextId: number): ScriptContext | undefined {
    return this.#contexts.get(executionContextId);
  }

  #setUrl(frameId: string, pageUrl: string): void {
    const frame = this.#frames.get(frameId);
    if (frame) frame.url = toHostUrl(pageUrl);
  }
}
