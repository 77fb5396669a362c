import { embedFontFaces, type FontFaceSource } from '../../composer/capture/embedFontFaces';
import { pageFontFaces } from '../../composer/capture/pageStyleRules';
import { loadMathTypesetter } from '../../render/markdown/mathTypesetter';

/** Text, formulas and code. Whatever else stands in an export comes from the fonts of the system. */
const EXPORTED_FAMILIES = /^(Lato|KaTeX_\w+|Google Sans Code Variable)$/;
/** Of a font that comes in parts: Latin letters, and the lines that trees and boxes are drawn with. */
const EXPORTED_PART = /U\+0+-0*FF\b|U\+2500/i;

let fontCss: Promise<string> | null = null;

/** The fonts of exported documents, as rules that carry them inside. Empty when they can't be had; the next call tries again. */
export async function loadExportFontCss(): Promise<string> {
  fontCss ??= embedExportFonts();
  try {
    return await fontCss;
  } catch (error) {
    fontCss = null;
    console.warn('[export] The fonts could not be embedded:', error);
    return '';
  }
}

async function embedExportFonts(): Promise<string> {
  // The faces of formulas are on the page only once the typesetter is.
  await loadMathTypesetter();
  return embedFontFaces(pageFontFaces().flatMap(toSource));
}

function toSource({ style, parentStyleSheet }: CSSFontFaceRule): FontFaceSource[] {
  const family = style.getPropertyValue('font-family').replace(/["']/g, '');
  const part = style.getPropertyValue('unicode-range');
  const path = /url\(["']?([^"')]+\.woff2)/.exec(style.getPropertyValue('src'))?.[1];
  if (!path || !EXPORTED_FAMILIES.test(family) || (part && !EXPORTED_PART.test(part))) return [];
  return [
    {
      family,
      url: new URL(path, parentStyleSheet?.href ?? document.baseURI).href,
      weight: style.getPropertyValue('font-weight') || 400,
      style: style.getPropertyValue('font-style') || 'normal',
    },
  ];
}
