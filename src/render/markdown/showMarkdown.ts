import type { MarkdownDocument } from './renderMarkdown';
import { applySoftStreaming, fadingWords, type SoftStreamedBlock, type SoftStreamFragment } from './softStreaming';

/** What a container shows, so that the next update changes only the differences. */
interface ShownMarkdown {
  document: MarkdownDocument | null;
  blocks: readonly ShownBlock[];
  fragments: readonly SoftStreamFragment[];
}

interface ShownBlock extends SoftStreamedBlock {
  html: string;
}

interface ShowOptions {
  /** New text fades in. */
  fadesIn: boolean;
  /** In milliseconds. Determines how far earlier text has faded in. */
  now: number;
  /** Called with each new element before it is added to the page. */
  prepare?: (element: Element) => void;
}

export const NOTHING_SHOWN: ShownMarkdown = { document: null, blocks: [], fragments: [] };

/**
 * DOM diffing: updates the container to the HTML of the document. Unchanged blocks keep their elements, with the
 * selection and scroll positions in them. The cost depends only on the blocks that changed.
 */
export function showMarkdown(
  container: Element,
  document: MarkdownDocument,
  shown: ShownMarkdown,
  { fadesIn, now, prepare }: ShowOptions,
): ShownMarkdown {
  const first = countUntouched(container, document.elements, shown.blocks);
  const untouched = shown.blocks.slice(0, first);
  const newBlocks = document.elements.slice(first);
  const elements = newBlocks.map(parseBlock);
  // Restores what the user changed, such as an opened code block. Otherwise its element would differ and be replaced.
  if (prepare) elements.forEach(prepare);

  let soft: ReturnType<typeof applySoftStreaming> | null = null;
  if (fadesIn) {
    const offset = untouched.reduce((length, block) => length + block.visibleText.length, 0);
    const continues = document.source.startsWith(shown.document?.source ?? '');
    const previousText = shown.blocks.slice(first).map((block) => block.visibleText);
    soft = applySoftStreaming(elements, offset, continues ? previousText.join('') : null, shown.fragments, now);
  }

  let current = container.children[first];
  for (const element of elements) {
    const following = current?.nextElementSibling ?? undefined;
    if (current) patchElement(current, element);
    else container.append(...(container.firstChild ? ['\n', element] : [element]));
    current = following;
  }
  while (container.children.length > document.elements.length) container.lastChild?.remove();
  // Also removes the line break before a removed block.
  if (container.lastChild instanceof Text) container.lastChild.remove();

  const plain: SoftStreamedBlock = { visibleText: '', hasFragments: false };
  const blocks = newBlocks.map((html, index) => ({ html, ...(soft?.blocks[index] ?? plain) }));
  return { document, blocks: [...untouched, ...blocks], fragments: soft?.fragments ?? [] };
}

/**
 * Returns how many blocks at the beginning can stay as they are. Blocks with words that have faded in are updated to
 * plain text, unless the user has selected something in them: the selection would be lost.
 */
function countUntouched(container: Element, blocks: readonly string[], shownBlocks: readonly ShownBlock[]): number {
  const selection = window.getSelection();
  // Not `isCollapsed`, which would force a layout of the whole page for every growing text.
  const isSelected = (element?: Element) =>
    element !== undefined && selection?.type === 'Range' && selection.containsNode(element, true);
  const changed = blocks.findIndex((html, index) => {
    const shown = shownBlocks[index];
    return shown?.html !== html || (shown.hasFragments && !isSelected(container.children[index]));
  });
  return changed < 0 ? blocks.length : changed;
}

function parseBlock(html: string): Element {
  const template = document.createElement('template');
  template.innerHTML = html;
  return template.content.firstElementChild ?? document.createElement('p');
}

/** Makes an element equal to `next`, and keeps every node that is the same in both. */
function patchElement(shown: Element, next: Element): void {
  // Keeps the height of a growing element: the browser has measured it by now, and `next` has only an estimate.
  const { containIntrinsicHeight } = (shown as HTMLElement).style;
  if (containIntrinsicHeight) (next as HTMLElement).style.containIntrinsicHeight = containIntrinsicHeight;
  if (!shown.cloneNode(false).isEqualNode(next.cloneNode(false))) {
    shown.replaceWith(next);
    return;
  }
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
