import { pageStyleRules } from '../../composer/capture/pageStyleRules';
import { type ElementCaptureOptions, renderElementToCanvas } from '../../composer/capture/renderElementToCanvas';
import { loadExportFontCss } from './exportFonts';

/** An image shows the first moment of each animation, when many elements are still invisible. */
const AT_REST = '*, ::before, ::after { animation: none !important; transition: none !important; }';

/**
 * Renders an element that defines its own colours, such as a sheet or a card. The result is in the light theme,
 * whatever the app's theme is. The page's styles are included as rules, because copying them into every element takes
 * ten times as long.
 */
export async function drawExport(
  element: HTMLElement,
  options: Pick<ElementCaptureOptions, 'scale' | 'backgroundColor' | 'width' | 'height'> = {},
): Promise<HTMLCanvasElement> {
  const fontCss = await loadExportFontCss();
  const fontEmbedCss = [fontCss, pageStyleRules(), AT_REST].join('\n');
  return renderElementToCanvas(element, { ...options, skipInlineStyles: true, fontEmbedCss });
}
