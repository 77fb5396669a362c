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

/** Draws an element of the page as it looks now, wherever it stands and even when it is hidden. */
export async function renderElementToCanvas(
  _element: HTMLElement,
  _options: ElementCaptureOptions = {},
): Promise<HTMLCanvasElement> {
  throw new Error('renderElementToCanvas is not built yet');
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
