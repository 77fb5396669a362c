import { autolinkBareUrls } from './autolinkBareUrls';
import { escapeHtml, unescapeHtml } from './escapeHtml';
import type { Line } from './lineReader';
import type { MarkdownSettings } from './markdownOptions';
import { renderMath } from './mathTypesetter';
import { isAllowedLinkUrl, renderLink } from './renderLink';

/*
 * Every pattern must read a line once, whatever it holds. A line with a hundred thousand opening marks and no closing
 * one would be searched to its end for each of them. So a pattern that finds no end matches all the same, up to where
 * it looked in vain: nothing that begins in between could end either.
 */
const CODE_SPAN = /(?<!`)(`{2,8})([^`]+)\1(?!`)|`([^`]+)`/g;
// A target may hold parentheses in pairs, as the addresses of encyclopedias do.
const TARGET = String.raw`[^()]*(?:\([^()]*\)[^()]*)*`;
const TARGET_WITHOUT_SPACE = String.raw`[^()\s]*(?:\([^()\s]*\)[^()\s]*)*`;
const IMAGE = new RegExp(String.raw`!\[((?:\\.|[^\]\\])*)(?:\]\(((?:https?|blob):${TARGET_WITHOUT_SPACE})\))?`, 'g');
const CITATION = new RegExp(String.raw`(?:\[\[(\d{1,3})\]\]|\[(\d{1,3})\])\((https?:${TARGET_WITHOUT_SPACE})\)`, 'g');
const LINK = new RegExp(String.raw`\[([^\]]+)(?:\]\((${TARGET})\))?`, 'g');
// A formula holds no mark of something set aside. Prices are no formulas: a dollar sign opens one only before, and
// closes one only after a character that is no white space, and not before a digit.
const FORMULA = /\\\((?:([^\0]+?)\\\)|[^\0]*)|(?<!\\)\$\$([^$\0]+)\$\$|(?<!\\)\$(?!\s)([^$\0]+)(?<![\s\\])\$(?!\d)/g;
// Stars with a space beside them, or between two digits, are arithmetic.
const BOLD = /(?<!\d(?=\*\*\d))\*\*(?=\S)(?:(.+?)(?<=\S)\*\*|.+)/g;
const ITALIC = /(?<!\*|\d(?=\*\d))\*(?![\s*])(?:(.+?)(?<![\s*])\*(?!\*)|.+)/g;
const STRIKE_THROUGH = /~~(?=\S)(?:(.+?)(?<=\S)~~|.+)/g;

/** Renders text that stands at the end of a line. Only the last line can still grow. */
export function renderTextOfLine(text: string, line: Line, settings: MarkdownSettings): string {
  const isFinished = settings.deferTrailingBareLinks && !line.isLast;
  return renderInlineMarkdown(text, isFinished ? { ...settings, deferTrailingBareLinks: false } : settings);
}

/** The HTML of one line. Finished pieces are set aside, so that no later pattern reads markup or an address. */
export function renderInlineMarkdown(line: string, settings: MarkdownSettings): string {
  const escaped = escapeHtml(line);
  if (!/[`*~$[\\]|:\/\//.test(escaped)) return escaped;

  const linkOptions = { rich: settings.richLinks, loadRemoteIcon: settings.allowRemoteLinkIcons };
  const pieces: { html: string; source: string }[] = [];
  const setAside = (html: string, source: string) => `\0${pieces.push({ html, source }) - 1}\0`;
  const putBack = (text: string, form: 'html' | 'source'): string =>
    text.replace(/\0(\d+)\0/g, (_, index) => putBack(pieces[index]?.[form] ?? '', form));

  const withoutLinks = setLinksAside(
    escaped.replace(CODE_SPAN, (source, _, code, simpleCode) => setAside(`<code>${code ?? simpleCode}</code>`, source)),
  );
  return putBack(renderText(withoutLinks), 'html');

  function setLinksAside(text: string): string {
    const withoutImages = text.replace(IMAGE, (source, alt: string, url?: string) =>
      url ? setAside(renderImage(putBack(alt, 'source'), putBack(url, 'source'), settings), source) : source,
    );
    const withoutCitations = withoutImages.replace(CITATION, (source, double, single, url) =>
      setAside(renderCitation(double ?? single, putBack(url, 'source')), source),
    );
    const withoutAuthoredLinks = withoutCitations.replace(LINK, (source, label: string, target?: string) => {
      const address = readTarget(putBack(target ?? '', 'source'));
      if (!isAllowedLinkUrl(address)) return source;
      return setAside(renderLink(renderText(label), address, linkOptions), source);
    });
    return autolinkBareUrls(
      withoutAuthoredLinks,
      { ...linkOptions, deferTrailingUrl: settings.deferTrailingBareLinks },
      setAside,
    );
  }

  function renderText(text: string): string {
    const withoutFormulas = text.replace(FORMULA, (source, parenthesised, double, single) => {
      const formula = parenthesised ?? double ?? single;
      return formula ? setAside(renderMath(unescapeHtml(formula), false), source) : source;
    });
    // What is left of links leads nowhere that may be opened.
    return renderEmphasis(withoutFormulas.replace(LINK, (source, label, target) => (target ? label : source)));
  }
}

/** The address of a link without the title that may follow it. */
function readTarget(target: string): string {
  const titleStart = target.search(/\s&quot;/);
  return titleStart < 0 ? target : target.slice(0, titleStart);
}

function renderImage(alt: string, url: string, settings: MarkdownSettings): string {
  const text = alt.replace(/\\([\\\]])/g, '$1');
  const isShown = url.startsWith('blob:') ? settings.allowLocalImages : settings.allowRemoteImages;
  if (!isShown) return renderLink(text || url, url);

  const width = /#width=(\d{1,4})$/.exec(url);
  const style = width ? ` style="width:${Math.min(4096, Math.max(80, Number(width[1])))}px"` : '';
  const source = width ? url.slice(0, width.index) : url;
  return `<img class="md-image" src="${source}" alt="${text}" loading="lazy" referrerpolicy="no-referrer"${style}>`;
}

function renderCitation(number: string, url: string): string {
  return `<a class="md-citation" href="${url}" target="_blank" rel="noopener noreferrer">${number}</a>`;
}

function renderEmphasis(text: string): string {
  const wrapIn = (tag: string) => (source: string, inner?: string) => (inner ? `<${tag}>${inner}</${tag}>` : source);
  const marked = text
    .replace(BOLD, wrapIn('strong'))
    .replace(ITALIC, wrapIn('em'))
    .replace(STRIKE_THROUGH, wrapIn('del'));
  return marked.includes('</') ? nestTags(marked) : marked;
}

/** Marks may overlap (`***a** b*`), tags may not: what is still open when a tag ends is closed and opened again. */
function nestTags(html: string): string {
  const open: string[] = [];
  const nested = html.replace(/<(\/?)(strong|em|del)>/g, (tag, slash: string, name: string) => {
    if (!slash) {
      open.push(name);
      return tag;
    }
    const inner = open.splice(open.lastIndexOf(name)).slice(1);
    open.push(...inner);
    const close = inner.toReversed().map((innerName) => `</${innerName}>`);
    return close.join('') + tag + inner.map((innerName) => `<${innerName}>`).join('');
  });
  return nested.replace(/<(strong|em|del)><\/\1>/g, '');
}
