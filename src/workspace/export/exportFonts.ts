import { embedFontFaces } from '../../composer/capture/embedFontFaces';
import { pageFontFaces } from '../../composer/capture/pageStyleRules';

/** Text, formulas and code. Whatever else stands in an export comes from the fonts of the system. */
const EXPORTED_FAMILIES = /^(Lato|KaTeX_\w+|Google Sans Code Variable)$/;
/** Of a font that comes in parts: Latin letters, and the lines that trees and boxes are drawn with. */
const EXPORTED_PART = /U\+0+-0*FF\b|U\+2500/i;

/** By their address, so that each is read once. */
const embeddedFaces = new Map<string, Promise<string>>();

/**
 * The fonts of exported documents, as rules that carry them inside. Only those that something on the page uses: call it
 * when the document is laid out. One that can't be had is left out, and the next call tries again.
 */
export async function loadExportFontCss(): Promise<string> {
  await document.fonts.ready;
  const used = new Set([...document.fonts].filter(({ status }) => status === 'loaded').map(nameOf));
  const rules = await Promise.all(
    pageFontFaces().map((rule) => {
      const { style } = rule;
      const part = style.getPropertyValue('unicode-range');
      const face = {
        family: style.getPropertyValue('font-family').replace(/["']/g, ''),
        weight: style.getPropertyValue('font-weight') || '400',
        style: style.getPropertyValue('font-style') || 'normal',
      };
      const isExported = EXPORTED_FAMILIES.test(face.family) && (!part || EXPORTED_PART.test(part));
      return isExported && used.has(nameOf(face)) ? embedOnce(rule, face) : '';
    }),
  );
  return rules.join('\n');
}

type Face = Record<'family' | 'weight' | 'style', string>;

/** The page's list of fonts and its style sheets write the same values in different ways. */
function nameOf({ family, weight, style }: Face): string {
  const inNumbers = weight.replace('normal', '400').replace('bold', '700');
  return [family.replace(/["']/g, ''), inNumbers, style].join('/');
}

async function embedOnce({ style, parentStyleSheet }: CSSFontFaceRule, face: Face): Promise<string> {
  const path = /url\(["']?([^"')]+\.woff2)/.exec(style.getPropertyValue('src'))?.[1];
  if (!path) return '';
  const url = new URL(path, parentStyleSheet?.href ?? document.baseURI).href;
  const embedded = embeddedFaces.get(url) ?? embedFontFaces([{ ...face, url }]);
  embeddedFaces.set(url, embedded);
  try {
    return await embedded;
  } catch (error) {
    embeddedFaces.delete(url);
    console.warn('[export] A font could not be embedded:', error);
    return '';
  }
}
