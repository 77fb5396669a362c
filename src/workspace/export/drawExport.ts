import { pageStyleRules } from '../../composer/capture/pageStyleRules';
import { type ElementCaptureOptions, renderElementToCanvas } from '../../composer/capture/renderElementToCanvas';
import { loadExportFontCss } from './exportFonts';

/** An image stands at the first moment of its animations, where much is still invisible. */
const AT_REST = '*, ::before, ::after { animation: none !important; transition: none !important; }';

/**
 * Draws an element that brings its own colours, such as a sheet or a card, in the light theme whatever that of the app.
 * The styles of the page go along as rules: copying them into every element takes ten times as long.
 */
export async function drawExport(
  element: HTMLElement,
  options: Pick<ElementCaptureOptions, 'scale' | 'backgroundColor' | 'width' | 'height'> = {},
): Promise<HTMLCanvasElement> {
  const fontCss = await loadExportFontCss();
  const fontEmbedCss = [fontCss, pageStyleRules(), AT_REST].join('\n');
  return renderElementToCanvas(element, { ...options, skipInlineStyles: true, fontEmbedCss });
}
