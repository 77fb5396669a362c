import type { MarkdownDocument } from './renderMarkdown';
import { collectVisibleText, nextFragments, type SoftStreamFragment, wrapFragments } from './softStreaming';

/** What a container shows, so that the next text changes only what differs. */
export interface ShownMarkdown {
  document: MarkdownDocument | null;
  blocks: readonly ShownBlock[];
  fragments: readonly SoftStreamFragment[];
}

interface ShownBlock {
  html: string;
  visibleText: string;
  hasFragments: boolean;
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
  fadesIn: boolean,
  now: number,
): ShownMarkdown {
  const { blocks } = document;
  const first = countUntouched(container, blocks, shown.blocks);
  const elements = blocks.slice(first).map(parseBlock);
  const texts = elements.map(collectVisibleText);
  const visibleTexts = texts.map((nodes) => nodes.map((node) => node.data).join(''));
  let fragments: readonly SoftStreamFragment[] = [];
  let offset = 0;
  if (fadesIn) {
    for (const block of shown.blocks.slice(0, first)) offset += block.visibleText.length;
    const before = shown.blocks.slice(first).map((block) => block.visibleText);
    const previousText = before.join('');
    const text = visibleTexts.join('');
    const continues = document.source.startsWith(shown.document?.source ?? '') && text.startsWith(previousText);
    const previousLength = continues ? offset + previousText.length : null;
    fragments = nextFragments(shown.fragments, previousLength, offset + text.length, now);
  }

  const shownBlocks = shown.blocks.slice(0, first);
  elements.forEach((element, index) => {
    const visibleText = visibleTexts[index] ?? '';
    const hasFragments = wrapFragments(texts[index] ?? [], offset, fragments, now);
    offset += visibleText.length;
    shownBlocks.push({ html: blocks[first + index] ?? '', visibleText, hasFragments });

    const current = container.children[first + index];
    if (current) patchElement(current, element);
    else container.append(...(container.firstChild ? ['\n', element] : [element]));
  });
  while (container.children.length > blocks.length) container.lastChild?.remove();
  // The line break before a removed block.
  if (container.lastChild instanceof Text) container.lastChild.remove();
  return { document, blocks: shownBlocks, fragments };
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
  let child = shown.firstChild;
  let nextChild = next.firstChild;
  while (child && nextChild) {
    const following = child.nextSibling;
    const nextFollowing = nextChild.nextSibling;
    if (!child.isEqualNode(nextChild)) patchNode(child, nextChild);
    child = following;
    nextChild = nextFollowing;
  }
  while (child) {
    const following = child.nextSibling;
    child.remove();
    child = following;
  }
  while (nextChild) {
    const nextFollowing = nextChild.nextSibling;
    shown.append(nextChild);
    nextChild = nextFollowing;
  }
}

function patchNode(shown: ChildNode, next: ChildNode): void {
  if (shown instanceof Element && next instanceof Element) patchElement(shown, next);
  else if (shown instanceof Text && next instanceof Text && next.data.startsWith(shown.data)) {
    shown.appendData(next.data.slice(shown.data.length));
  } else shown.replaceWith(next);
}
