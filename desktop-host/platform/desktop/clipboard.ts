import { callInPage } from '../callInPage';
import type { PageTarget } from '../pageTargets';
import type { PlatformClipboard } from '../platform';
import type { Desktop } from './desktop';

/** Writes to the clipboard through a page of the app, which can also decode every image format that it can show. */
export class PageClipboard implements PlatformClipboard {
  #lastWrite: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly getPage: () => Promise<PageTarget>,
    private readonly desktop: Pick<Desktop, 'copyFile'>,
  ) {}

  writeText(text: string): Promise<void> {
    return this.#write((page) => callInPage(page, (written) => navigator.clipboard.writeText(written), text));
  }

  async writeFile(path: string): Promise<void> {
    // Pages can't put files on the clipboard.
    if (!(await this.#inOrder(() => this.desktop.copyFile(path)))) await this.writeText(path);
  }

  writeImage(bytes: Uint8Array): Promise<void> {
    const base64 = Buffer.from(bytes).toString('base64');
    return this.#write((page) => callInPage(page, writeImage, base64));
  }

  #write(write: (page: PageTarget) => Promise<void>): Promise<void> {
    return this.#inOrder(() => this.#writeWithFocus(write));
  }

  /** Mutex: writes in the order of the calls, so that the last call determines the content of the clipboard. */
  #inOrder<Result>(write: () => Promise<Result>): Promise<Result> {
    const written = this.#lastWrite.then(write);
    this.#lastWrite = written.catch(() => {});
    return written;
  }

  /** Emulates the focus, because the browser refuses clipboard access to pages without it. */
  async #writeWithFocus(write: (page: PageTarget) => Promise<void>): Promise<void> {
    const page = await this.getPage();
    await page.session.send('Emulation.setFocusEmulationEnabled', { enabled: true });
    try {
      await write(page);
    } finally {
      page.session.post('Emulation.setFocusEmulationEnabled', { enabled: false });
    }
  }
}

/** Runs in the page. The clipboard accepts only PNG files. */
async function writeImage(base64: string): Promise<void> {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  const file = new Blob([bytes], { type: 'image/png' });
  const isPng = base64.startsWith('iVBORw0KGgo');
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': isPng ? file : convertToPng(file) })]);

  async function convertToPng(other: Blob): Promise<Blob> {
    const image = await createImageBitmap(other);
    const canvas = new OffscreenCanvas(image.width, image.height);
    canvas.getContext('2d')?.drawImage(image, 0, 0);
    return canvas.convertToBlob();
  }
}
