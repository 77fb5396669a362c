import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { findChromium } from '../../scripts/chromium.mjs';
import { DevToolsConnection } from './devTools';
import { BLANK_URL } from './pageTargets';
import { toPageUrl } from './schemeUrls';

const DEFAULT_PROFILE = 'Default';
const RETRY_DELAY_MS = 100;
const RETRY_LIMIT_MS = 5000;
const QUIT_LIMIT_MS = 3000;
const LAST_WORDS_LENGTH = 2000;

export interface BrowserOptions {
  /** Holds the browser's profiles. */
  folder: string;
  flags: readonly string[];
  onLaunch(pid: number): void;
}

/** The browser that shows the pages. It ends by itself when this process does, however that happens. */
export class BrowserProcess {
  #lastWords = '';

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
    prepareFolder(options.folder);
    const begin = Date.now();
    for (;;) {
      const browser = BrowserProcess.#launch(options);
      try {
        await browser.devTools.browser.send('Browser.getVersion');
        return browser;
      } catch {
        await browser.ended;
        await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS)); // its last words are still on their way
        // The browser of a host that has just been killed or relaunched still holds the folder for a moment. A new one
        // hands itself over to it and ends.
        const { exitCode } = browser.child;
        if (exitCode !== 0 || Date.now() - begin > RETRY_LIMIT_MS) {
          throw new Error(`Chromium ended with code ${exitCode} instead of starting. ${browser.#lastWords}`);
        }
      }
    }
  }

  static #launch(options: BrowserOptions): BrowserProcess {
    const child = spawn(
      browserBinary(),
      launchArguments(options.folder, ['--remote-debugging-pipe', ...options.flags]),
      {
        stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
        detached: true, // a process group of its own: Ctrl+C in the terminal reaches the host alone, which then quits
      },
    );
    child.on('error', () => {}); // the pipe closes too, and that is what fails the start
    if (child.pid) options.onLaunch(child.pid);
    const [, , , output, input] = child.stdio;
    return new BrowserProcess(child, new DevToolsConnection(output as Writable, input as Readable), options);
  }

  /** Resolves when the browser has ended. */
  get ended(): Promise<void> {
    return new Promise((resolve) => {
      if (this.child.exitCode !== null || this.child.signalCode !== null) resolve();
      else this.child.once('exit', () => resolve());
    });
  }

  /**
   * Opens a blank window by a second launch, which hands itself over to the running browser. Only so does the browser
   * open windows without its own controls.
   */
  async openWindow(profile = DEFAULT_PROFILE): Promise<void> {
    const { folder } = this.options;
    if (profile !== DEFAULT_PROFILE) prepareProfile(join(folder, profile));
    const args = launchArguments(folder, [`--profile-directory=${profile}`]);
    const [exitCode] = await once(spawn(browserBinary(), args, { stdio: 'ignore' }), 'exit');
    if (exitCode !== 0) throw new Error(`Chromium ended with code ${exitCode} instead of opening a window`);
  }

  async quit(): Promise<void> {
    this.devTools.browser.post('Browser.close');
    const timer = setTimeout(() => this.child.kill('SIGKILL'), QUIT_LIMIT_MS);
    await this.ended;
    clearTimeout(timer);
  }
}

function browserBinary(): string {
  const binary = findChromium();
  if (!binary) throw new Error('Chromium is not installed');
  return binary;
}

function launchArguments(folder: string, flags: readonly string[]): string[] {
  return [
    `--user-data-dir=${folder}`,
    `--app=${BLANK_URL}`,
    '--no-first-run',
    '--no-default-browser-check',
    // Otherwise the browser asks for the password of the keyring, for cookies that no page here has.
    '--password-store=basic',
    '--disable-background-networking',
    '--disable-component-update',
    // The system may have installed some for all users; they would reach into the pages.
    '--disable-extensions',
    '--disable-sync',
    // The pages behind other windows go on streaming and drawing.
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    // The small windows share a partition, and together they need half the memory in one process.
    '--process-per-site',
    // Only the last flag of each of these names counts.
    '--enable-features=LocalNetworkAccessChecksWebRTC',
    // The back-forward cache would bring documents back without a request.
    '--disable-features=Translate,BackForwardCache',
    // The sandbox does not run as root; the second flag keeps the warning about it off the windows.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ...flags,
  ];
}

function prepareFolder(folder: string): void {
  prepareProfile(join(folder, DEFAULT_PROFILE));

  // The browser refuses a folder that was last used under another host name, as if it lay on a shared disk. The
  // instance lock has already made sure that nobody else uses it.
  const lock = join(folder, 'SingletonLock');
  try {
    if (!readlinkSync(lock).startsWith(`${hostname()}-`)) rmSync(lock);
  } catch {
    // no lock
  }
}

const REFUSED = 2;
const APP_PAGES = { [`${toPageUrl('quorvanel://app')}:443,*`]: { setting: 1 } };

/** What an app does not do, although a browser does. */
const PREFERENCES = {
  autofill: { credit_card_enabled: false, profile_enabled: false },
  browser: { custom_chrome_frame: false },
  credentials_enable_service: false,
  download: { prompt_for_download: true },
  download_bubble: { partial_view_enabled: false },
  incognito: { mode_availability: 1 }, // no private windows
  profile: {
    // Instead of asking the user. A page session grants what its pages need.
    default_content_setting_values: {
      clipboard: REFUSED,
      geolocation: REFUSED,
      idle_detection: REFUSED,
      local_fonts: REFUSED,
      media_stream_camera: REFUSED,
      media_stream_mic: REFUSED,
      midi_sysex: REFUSED,
      notifications: REFUSED,
      window_placement: REFUSED,
    },
    // The app's own pages may call servers on this machine and beside it. Frames inside them must not, and a permission
    // that is granted over the debugging protocol would hold for them, too.
    content_settings: { exceptions: { local_network: APP_PAGES, loopback_network: APP_PAGES } },
  },
};

function prepareProfile(folder: string): void {
  const file = join(folder, 'Preferences');
  let preferences: Record<string, unknown> = {};
  try {
    preferences = JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // The first start, or a damaged file that the browser would replace too.
  }
  for (const [name, value] of Object.entries(PREFERENCES)) {
    preferences[name] = typeof value === 'object' ? { ...(preferences[name] as object), ...value } : value;
  }
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeFileSync(file, JSON.stringify(preferences), { mode: 0o600 });
}
