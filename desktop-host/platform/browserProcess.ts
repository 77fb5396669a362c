import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import { DevToolsConnection } from './devTools';
import { launchBrowser, launchWindow } from './launchBrowser.mjs';
import { takeLaunchedBrowser } from './launcher';

const RETRY_DELAY_MS = 100;
const RETRY_LIMIT_MS = 20_000;
/** What a browser ends with that finds the folder in use: it has handed itself over, or had nobody to do so. */
const IN_USE_CODES: readonly (number | null)[] = [0, 21];
const QUIT_LIMIT_MS = 10_000;
const LAST_WORDS_LENGTH = 2000;

interface BrowserOptions {
  /** Holds the browser's profiles. */
  folder: string;
  flags: readonly string[];
  /** The browser answers all that it is asked here at once, as soon as it has started. */
  onLaunch(browser: BrowserProcess): void;
}

/** The browser that shows the pages. It ends by itself when this process does, however that happens. */
export class BrowserProcess {
  #lastWords = '';
  #isQuitting = false;
  /** Browsers that are about to hand themselves over to this one. */
  readonly #messengers = new Set<ChildProcess>();

  private constructor(
    private readonly child: ChildProcess,
    readonly devTools: DevToolsConnection,
    private readonly options: BrowserOptions,
  ) {
    child.stderr?.on('data', (text) => {
      this.#lastWords = (this.#lastWords + text).slice(-LAST_WORDS_LENGTH);
    });
  }

  static async start(options: BrowserOptions): Promise<BrowserProcess> {
    const begin = Date.now();
    for (;;) {
      const browser = BrowserProcess.#launch(options);
      try {
        options.onLaunch(browser);
        await browser.devTools.browser.send('Browser.getVersion');
        return browser;
      } catch {
        await browser.ended;
        await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS)); // its last words are still on their way
        // The browser of a host that has just been killed or relaunched still holds the folder for a moment.
        const { exitCode } = browser.child;
        if (!IN_USE_CODES.includes(exitCode) || Date.now() - begin > RETRY_LIMIT_MS) {
          throw new Error(`Chromium ended with code ${exitCode} instead of starting. ${browser.#lastWords}`);
        }
      }
    }
  }

  static #launch(options: BrowserOptions): BrowserProcess {
    const child = takeLaunchedBrowser(options.folder) ?? launchBrowser(options.folder, options.flags);
    child.on('error', () => {}); // the pipe closes too, and that is what fails the start
    const [, , , output, input] = child.stdio;
    return new BrowserProcess(child, new DevToolsConnection(output as Writable, input as Readable), options);
  }

  /** None when the program could not be run. */
  get pid(): number | undefined {
    return this.child.pid;
  }

  /** Resolves when the browser has ended. */
  get ended(): Promise<void> {
    return new Promise((resolve) => {
      if (this.child.exitCode !== null || this.child.signalCode !== null) resolve();
      else this.child.once('exit', () => resolve());
    });
  }

  /** Opens a blank window, in the profile of this name. */
  async openWindow(profile?: string): Promise<void> {
    if (this.#isQuitting) throw new Error('The browser is about to end');
    const messenger = launchWindow(this.options.folder, profile);
    this.#messengers.add(messenger);
    const [exitCode] = await once(messenger, 'exit');
    this.#messengers.delete(messenger);
    if (exitCode !== 0) throw new Error(`Chromium ended with code ${exitCode} instead of opening a window`);
  }

  async quit(): Promise<void> {
    this.#isQuitting = true;
    // Without a browser to hand itself over to, a messenger would run on as one.
    for (const messenger of this.#messengers) messenger.kill('SIGKILL');
    this.devTools.browser.post('Browser.close');
    const timer = setTimeout(() => this.child.kill('SIGKILL'), QUIT_LIMIT_MS);
    await this.ended;
    clearTimeout(timer);
  }
}
