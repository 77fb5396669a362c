import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { imageUrlToDataUrl } from '../../composer/capture/imageUrlToDataUrl';
import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import { loadMathTypesetter } from '../../render/markdown/mathTypesetter';
import { ConversationExportSheet, EXPORT_SHEET_WIDTH_PX } from './ConversationExportSheet';
import { exportedText } from './conversationToMarkdown';
import { drawExport } from './drawExport';
import { fitToWidth } from './fitToWidth';
import { renderDrawings } from './renderDrawings';

/**
 * The maximum height of the sheet in CSS pixels, and of the scaled image. Browsers render nothing on a much larger
 * canvas.
 */
const EXPORT_MAX_HEIGHT_PX = 16_000;
const EXPORT_MAX_SCALE = 2;

export class ExportTooLongError extends Error {
  override name = 'ExportTooLongError';

  constructor() {
    super('conversation too long for visual export');
  }
}

/** Renders a whole conversation as one tall image. */
export async function renderConversationExportCanvas(
  conversation: Conversation,
  messages: readonly Message[],
): Promise<HTMLCanvasElement> {
  const replies = messages.filter(({ role }) => role === 'assistant');
  const [brandLogoSrc, drawings] = await Promise.all([
    imageUrlToDataUrl('/icon-192.png').catch(() => undefined),
    renderDrawings(replies.map(exportedText)),
    loadMathTypesetter(),
  ]);
  const holder = document.createElement('div');
  // Laid out, but outside the window.
  holder.style.cssText = `position: fixed; left: -100000px; top: 0; width: ${EXPORT_SHEET_WIDTH_PX}px; pointer-events: none`;
  holder.inert = true;
  document.body.append(holder);
  const root = createRoot(holder);
  try {
    flushSync(() => root.render(<ConversationExportSheet {...{ conversation, messages, drawings, brandLogoSrc }} />));
    // Forces a layout, because only that loads the fonts.
    void holder.offsetHeight;
    await Promise.all([document.fonts.ready, ...Array.from(holder.querySelectorAll('img'), decode)]);
    await nextFrame();
    await nextFrame();
    const sheet = holder.firstElementChild;
    if (!(sheet instanceof HTMLElement)) throw new Error('export sheet failed to mount');
    fitToWidth(sheet);
    const height = sheet.scrollHeight;
    if (height > EXPORT_MAX_HEIGHT_PX) throw new ExportTooLongError();
    return await drawExport(sheet, { scale: exportScale(height), width: EXPORT_SHEET_WIDTH_PX, height });
  } finally {
    root.unmount();
    holder.remove();
  }
}

/** Returns the highest scale, in steps of a half, at which the image doesn't exceed the maximum height. */
export function exportScale(height: number): number {
  return Math.min(EXPORT_MAX_SCALE, Math.max(1, Math.floor((EXPORT_MAX_HEIGHT_PX / height) * 2) / 2));
}

/** Waits for the size of an image. One that can't be shown has none. */
function decode(image: HTMLImageElement): Promise<void> {
  return image.decode().catch(() => {});
}

function nextFrame(): Promise<unknown> {
  return new Promise(requestAnimationFrame);
}
