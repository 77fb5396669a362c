import { embedFontFaces } from '../../composer/capture/embedFontFaces';
import { pageFontFaces } from '../../composer/capture/pageStyleRules';

/** The fonts for text, formulas and code. Everything else in an export uses the system's fonts. */
const EXPORTED_FAMILIES = /^(Lato|KaTeX_\w+|Google Sans Code Variable)$/;
/** The parts of a split font that are used: Latin letters, and the characters for drawing trees and boxes. */
const EXPORTED_PART = /U\+0+-0*FF\b|U\+2500/i;

/** Without these, an export would be laid out with other lines than the page. */
const METRICS = ['ascent-override', 'descent-override'];

/** By URL, so that each font is loaded only once. */
const embeddedFaces = new Map<string, Promise<string>>();

/**
 * Returns CSS rules with embedded fonts for exported documents. Includes only fonts that the page uses, so call this
 * after the document is laid out. A font that can't be loaded is left out, and the next call tries again.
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

/**
 * Returns a comparable key, because the page's list of fonts and its style sheets write the same values differently.
 */
function nameOf({ family, weight, style }: Face): string {
  const inNumbers = weight.replace('normal', '400').replace('bold', '700');
  return [family.replace(/["']/g, ''), inNumbers, style].join('/');
}

async function embedOnce({ style, parentStyleSheet }: CSSFontFaceRule, face: Face): Promise<string> {
  const path = /url\(["']?([^"')]+\.woff2)/.exec(style.getPropertyValue('src'))?.[1];
  if (!path) return '';
  const url = new URL(path, parentStyleSheet?.href ?? document.baseURI).href;
  const metrics = METRICS.map((name) => `${name}: ${style.getPropertyValue(name) || 'normal'};`).join(' ');
  const embedded = embeddedFaces.get(url) ?? embedFontFaces([{ ...face, metrics, url }]);
  embeddedFaces.set(url, embedded);
  try {
    return await embedded;
  } catch (error) {
    embeddedFaces.delete(url);
    console.warn('[export] A font could not be embedded:', error);
    return '';
  }
}
