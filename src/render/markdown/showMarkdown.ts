import type { MarkdownDocument } from './renderMarkdown';
import { applySoftStreaming, type SoftStreamedBlock, type SoftStreamFragment } from './softStreaming';

/** What a container shows, so that the next text changes only what differs. */
interface ShownMarkdown {
  document: MarkdownDocument | null;
  blocks: readonly ShownBlock[];
  fragments: readonly SoftStreamFragment[];
}

interface ShownBlock extends SoftStreamedBlock {
  html: string;
}

interface ShowOptions {
  /** New text appears gently. */
  fadesIn: boolean;
  /** In milliseconds; from it follows how far earlier text has appeared. */
  now: number;
  /** Gets each new element before it is in the page. */
  prepare?: (element: Element) => void;
}

export const NOTHING_SHOWN: ShownMarkdown = { document: null, blocks: [], fragments: [] };

/**
 * Brings the container to the HTML of the document. Blocks that did not change keep their elements, and with them the
 * selection and scroll positions in them; the cost lies in the blocks that did.
 */
export function showMarkdown(
  container: Element,
  document: MarkdownDocument,
  shown: ShownMarkdown,
  { fadesIn, now, prepare }: ShowOptions,
): ShownMarkdown {
  const first = countUntouched(container, document.blocks, shown.blocks);
  const untouched = shown.blocks.slice(0, first);
  const newBlocks = document.blocks.slice(first);
  const elements = newBlocks.map(parseBlock);
  // The page then differs from the HTML only in what the reader changed, and keeps its elements.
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
  while (container.children.length > document.blocks.length) container.lastChild?.remove();
  // The line break before a removed block.
  if (container.lastChild instanceof Text) container.lastChild.remove();

  const plain: SoftStreamedBlock = { visibleText: '', hasFragments: false };
  const blocks = newBlocks.map((html, index) => ({ html, ...(soft?.blocks[index] ?? plain) }));
  return { document, blocks: [...untouched, ...blocks], fragments: soft?.fragments ?? [] };
}

/** Blocks in which words faded are made plain again, but not under the reader's selection: it would be lost. */
function countUntouched(container: Element, blocks: readonly string[], shownBlocks: readonly ShownBlock[]): number {
  const selection = window.getSelection();
  const isSelected = (element?: Element) =>
    element !== undefined && selection?.isCollapsed === false && selection.containsNode(element, true);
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

/** Makes an element equal to the next one, and keeps every node that is the same in both. */
function patchElement(shown: Element, next: Element): void {
  if (!shown.cloneNode(false).isEqualNode(next.cloneNode(false))) {
    shown.replaceWith(next);
    return;
  }
  const children = Array.from(shown.childNodes);
  const nextChildren = Array.from(next.childNodes);
  nextChildren.forEach((nextChild, index) => {
    const child = children[index];
    if (!child) shown.append(nextChild);
    else if (!child.isEqualNode(nextChild)) patchNode(child, nextChild);
  });
  for (const child of children.slice(nextChildren.length)) child.remove();
}

function patchNode(shown: ChildNode, next: ChildNode): void {
  if (shown instanceof Element && next instanceof Element) patchElement(shown, next);
  else if (shown instanceof Text && next instanceof Text && next.data.startsWith(shown.data)) {
    shown.appendData(next.data.slice(shown.data.length));
  } else shown.replaceWith(next);
}
