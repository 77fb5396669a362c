import { expect, test } from 'vitest';
import { page as view, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { ScreenshotOverlay } from './ScreenshotOverlay';

test('scratch', async () => {
  const screen = await render(<ScreenshotOverlay onCapture={() => {}} onCancel={() => {}} />);
  const el = document.querySelector('.qv-screenshot-overlay') as HTMLElement;
  el.setPointerCapture = () => {};
  const fire = async (target: Element, type: string, x: number, y: number) => {
    target.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, bubbles: true, cancelable: true }));
    await new Promise(requestAnimationFrame);
  };
  await fire(el, 'pointerdown', 20, 20); await fire(el, 'pointermove', 320, 220); await fire(el, 'pointerup', 320, 220);
  await screen.getByRole('button', { name: 'Text' }).click();
  const ink = async () => {
    const { base64 } = (await view.screenshot({ base64: true, save: false } as never)) as unknown as { base64: string };
    const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64 ?? ''}`)).blob());
    const c = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
    c.drawImage(image, 0, 0);
    const d = c.getImageData(0, 0, image.width, image.height).data;
    let [l, t, r, b] = [1e9, 1e9, -1, -1];
    for (let i = 0; i < d.length; i += 4) {
      if (d[i]! > 200 && d[i + 1]! < 80 && d[i + 2]! < 80) {
        const p = i / 4; const x = p % image.width; const y = Math.floor(p / image.width);
        if (x > 320 || y > 220) continue;
        l = Math.min(l, x); r = Math.max(r, x); t = Math.min(t, y); b = Math.max(b, y);
      }
    }
    return [l, t, r, b];
  };
  await fire(document.querySelector('.qv-annotation-canvas')!, 'pointerdown', 150, 120);
  const field = document.querySelector('.qv-annotation-text') as HTMLInputElement;
  field.style.caretColor = 'transparent';
  await userEvent.type(field, 'HELH');
  const before = await ink();
  await userEvent.keyboard('{Enter}');
  await new Promise((r) => setTimeout(r, 100));
  console.log('ink', JSON.stringify(before), JSON.stringify(await ink()));
  expect(1).toBe(1);
});
