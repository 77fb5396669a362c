import { inlineComputedStyles } from './inlineComputedStyles';

export interface ElementCaptureOptions {
  /** Device pixels for each CSS pixel; 2 when absent. */
  scale?: number;
  backgroundColor?: string;
  /** In CSS pixels; the element's layout width when absent. */
  width?: number;
  /** In CSS pixels; the element's whole scroll height when absent. */
  height?: number;
  /** Keeps only the styles that the elements carry inline. */
  skipInlineStyles?: boolean;
  /** Font rules from `embedFontFaces`: the drawn image loads nothing by itself. */
  fontEmbedCss?: string;
}

/** An element that its owner hides, moves or fades is still drawn plainly, from its top left corner. */
const PLAIN_LOOK = {
  overflow: 'visible',
  position: 'static',
  opacity: '1',
  visibility: 'visible',
  transform: 'none',
  left: 'auto',
  top: 'auto',
};

/** Colour codes of a terminal, half an emoji: XML holds none of them, and one would spoil the whole picture. */
const NOT_IN_XML = /[^\t\n\r\u0020-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;

/** Draws an element of the page as it looks now. Images inside it must be data URLs already. */
export async function renderElementToCanvas(
  element: HTMLElement,
  {
    scale = 2,
    backgroundColor = '#ffffff',
    width = element.offsetWidth,
    height = element.scrollHeight,
    skipInlineStyles = false,
    fontEmbedCss = '',
  }: ElementCaptureOptions = {},
): Promise<HTMLCanvasElement> {
  const clone = element.cloneNode(true) as HTMLElement;
  if (!skipInlineStyles) inlineComputedStyles(element, clone);
  Object.assign(clone.style, PLAIN_LOOK, { width: `${width}px`, height: `${height}px` });

  const fonts = fontEmbedCss && `<style type="text/css"><![CDATA[\n${fontEmbedCss}\n]]></style>`;
  const wrapperStyle = `width: ${width}px; height: ${height}px; background: ${backgroundColor}`;
  const svg = [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">`,
    '<foreignObject width="100%" height="100%">',
    `<div xmlns="http://www.w3.org/1999/xhtml" style="${wrapperStyle}">`,
    fonts,
    new XMLSerializer().serializeToString(clone).replace(NOT_IN_XML, ''),
    '</div></foreignObject></svg>',
  ].join('');
  const image = await loadImage(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`);

  const canvas = document.createElement('canvas');
  canvas.width = width * scale;
  canvas.height = height * scale;
  const context = canvas.getContext('2d');
  if (!context) throw new Error(`The page gave no canvas of ${canvas.width} × ${canvas.height} pixels`);
  context.scale(scale, scale);
  context.fillStyle = backgroundColor;
  context.fillRect(0, 0, width, height);
  context.drawImage(image, 0, 0, width, height);
  return canvas;
}

export async function renderElementToDataUrl(
  element: HTMLElement,
  format = 'png',
  quality = 0.92,
  options: ElementCaptureOptions = {},
): Promise<string> {
  const canvas = await renderElementToCanvas(element, options);
  return canvas.toDataURL(format === 'jpeg' ? 'image/jpeg' : 'image/png', quality);
}

export function loadImage(url: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = (event) => reject(new Error(`Image load failed: ${event}`));
    image.src = url;
  });
}
