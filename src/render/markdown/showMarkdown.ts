import { isSamePiece, type Piece } from './pieces';
import type { MarkdownDocument } from './renderMarkdown';
import { applySoftStreaming, fadingWords, type SoftStreamedBlock, type SoftStreamFragment } from './softStreaming';

/** What a container shows, so that the next update changes only the differences. */
interface ShownMarkdown extends ShownPieces {
  document: MarkdownDocument | null;
}

interface ShownPieces {
  pieces: readonly ShownPiece[];
  fragments: readonly SoftStreamFragment[];
}

interface ShownPiece extends SoftStreamedBlock {
  piece: Piece;
  code: readonly ShownCode[];
}

interface ShownCode extends ShownPieces {
  container: Element;
}

interface ShowOptions {
  /** New text fades in. */
  fadesIn: boolean;
  /** In milliseconds. Determines how far earlier text has faded in. */
  now: number;
  /** Called with each new element before it is added to the page. */
  prepare?: (element: Element) => void;
}

interface UpdateOptions extends ShowOptions {
  /** Whether the text continues the one that is shown. */
  continues: boolean;
  /** The text between two elements. */
  separator: string;
}

const NO_PIECES: ShownPieces = { pieces: [], fragments: [] };
export const NOTHING_SHOWN: ShownMarkdown = { document: null, ...NO_PIECES };

/**
 * DOM diffing: updates the container to the HTML of the document. Unchanged blocks keep their elements, with the
 * selection and scroll positions in them. The cost depends only on the blocks that changed, and within code only on the
 * parts that changed.
 */
export function showMarkdown(
  container: Element,
  document: MarkdownDocument,
  shown: ShownMarkdown,
  options: ShowOptions,
): ShownMarkdown {
  const continues = document.source.startsWith(shown.document?.source ?? '');
  return { document, ...showPieces(container, document.elements, shown, { ...options, continues, separator: '\n' }) };
}

function showPieces(
  container: Element,
  pieces: readonly Piece[],
  shown: ShownPieces,
  options: UpdateOptions,
): ShownPieces {
  const { fadesIn, now, prepare, continues, separator } = options;
  const first = countUntouched(container, pieces, shown.pieces);
  const untouched = shown.pieces.slice(0, first);
  const newPieces = pieces.slice(first);
  const elements = newPieces.map(({ html }) => parsePiece(html));
  // Restores what the user changed, such as an opened code block. Otherwise its element would differ.
  if (prepare) elements.forEach(prepare);

  let soft: ReturnType<typeof applySoftStreaming> | null = null;
  if (fadesIn) {
    const offset = untouched.reduce((length, { visibleText }) => length + visibleText.length, 0);
    const previousText = shown.pieces.slice(first).map(({ visibleText }) => visibleText);
    soft = applySoftStreaming(elements, offset, continues ? previousText.join('') : null, shown.fragments, now);
  }

  let current = container.children[first];
  for (const element of elements) {
    const following = current?.nextElementSibling ?? undefined;
    if (current) patchElement(current, element);
    else container.append(...(container.firstChild && separator ? [separator, element] : [element]));
    current = following;
  }
  while (container.children.length > pieces.length) container.lastChild?.remove();
  // Also removes the line break before a removed block.
  if (container.lastChild instanceof Text) container.lastChild.remove();

  const plain: SoftStreamedBlock = { visibleText: '', hasFragments: false };
  const shownPieces = newPieces.map((piece, index) => {
    const element = container.children[first + index];
    const code = element ? showCode(element, piece, shown.pieces[first + index], options) : [];
    const { visibleText, hasFragments } = soft?.blocks[index] ?? plain;
    const hasFadingCode = code.some((it) => it.pieces.some((part) => part.hasFragments));
    return { piece, code, visibleText, hasFragments: hasFragments || hasFadingCode };
  });
  return { pieces: [...untouched, ...shownPieces], fragments: soft?.fragments ?? [] };
}

/** Updates the parts of the code blocks in an element. */
function showCode(
  element: Element,
  { code }: Piece,
  shown: ShownPiece | undefined,
  options: UpdateOptions,
): ShownCode[] {
  if (code.length === 0) return [];
  return Array.from(element.querySelectorAll(CODE), (container, index) => {
    const earlier = shown?.code.find((it) => it.container === container) ?? NO_PIECES;
    const codeOptions = { ...options, prepare: undefined, separator: '' };
    return { container, ...showPieces(container, code[index] ?? [], earlier, codeOptions) };
  });
}

const CODE = 'pre > code';

/**
 * Returns how many elements at the beginning can stay as they are. Those with words that have faded in are updated to
 * plain text, unless the user has selected something in them: the selection would be lost.
 */
function countUntouched(container: Element, pieces: readonly Piece[], shownPieces: readonly ShownPiece[]): number {
  const selection = window.getSelection();
  // Not `isCollapsed`, which would force a layout of the whole page for every growing text.
  const isSelected = (element?: Element) =>
    element !== undefined && selection?.type === 'Range' && selection.containsNode(element, true);
  const changed = pieces.findIndex((piece, index) => {
    const shown = shownPieces[index];
    return !shown || !isSamePiece(piece, shown.piece) || (shown.hasFragments && !isSelected(container.children[index]));
  });
  return changed < 0 ? pieces.length : changed;
}

function parsePiece(html: string): Element {
  const template = document.createElement('template');
  template.innerHTML = html;
  return template.content.firstElementChild ?? document.createElement('p');
}

/** Makes an element equal to `next`, and keeps every node that is the same in both. */
function patchElement(shown: Element, next: Element): void {
  if (shown.tagName !== next.tagName || fadingWords(shown) || fadingWords(next)) {
    shown.replaceWith(next);
    return;
  }
  // The code is updated separately, and has a class while it scrolls.
  if (shown.matches(CODE)) return;
  patchAttributes(shown, next);
  const nextChildren = Array.from(next.childNodes);
  settleFadedWords(shown, nextChildren);
  const children = Array.from(shown.childNodes);
  nextChildren.forEach((nextChild, index) => {
    const child = children[index];
    if (!child) shown.append(nextChild);
    else if (!isSame(child, nextChild)) patchNode(child, nextChild);
  });
  for (const child of children.slice(nextChildren.length)) child.remove();
}

function patchAttributes(shown: Element, next: Element): void {
  // Keeps the height of a growing element: the browser has measured it by now, and `next` has only an estimate.
  const { containIntrinsicHeight } = (shown as HTMLElement).style;
  if (containIntrinsicHeight) (next as HTMLElement).style.containIntrinsicHeight = containIntrinsicHeight;
  for (const { name } of Array.from(shown.attributes)) if (!next.hasAttribute(name)) shown.removeAttribute(name);
  for (const { name, value } of next.attributes) {
    if (shown.getAttribute(name) !== value) shown.setAttribute(name, value);
  }
}

/**
 * Turns words that have faded in into plain text, so that the nodes after them are at the same index as in the next
 * element.
 */
function settleFadedWords(shown: Element, nextChildren: readonly Node[]): void {
  const fading = new Set(nextChildren.map(fadingWords));
  const faded = Array.from(shown.children).filter((child) => !fading.has(fadingWords(child)) && fadingWords(child));
  for (const child of faded) child.replaceWith(child.textContent);
  if (faded.length > 0) shown.normalize();
}

/**
 * Whether two nodes are the same. Words that are fading in are kept, because new elements would have to be painted
 * again with every word.
 */
function isSame(shown: Node, next: Node): boolean {
  const words = fadingWords(shown);
  return words ? words === fadingWords(next) : shown.isEqualNode(next);
}

function patchNode(shown: ChildNode, next: ChildNode): void {
  if (shown instanceof Element && next instanceof Element) patchElement(shown, next);
  else if (shown instanceof Text && next instanceof Text && next.data.startsWith(shown.data)) {
    shown.appendData(next.data.slice(shown.data.length));
  } else shown.replaceWith(next);
}
