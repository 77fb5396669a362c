/**
 * Clones the selected content. Lists that are only partly selected keep their type and numbers, cells keep their table,
 * and part of some code is still code.
 */
export function cloneSelected(selected: Range): Element {
  const range = fitToWords(selected);
  const ancestor = range.commonAncestorContainer;
  const root = document.createElement('div');
  if (range.collapsed) return root;
  const content = cloneFrame(codeAround(range) ?? ancestor, root);
  content.append(range.cloneContents());

  // Along the path to the start of the selection, each list may lack its first items, so its first number is set.
  let original: Node | undefined = ancestor;
  let first: { item: Element; copy: Element } | null = null;
  for (let copy: Node | null = content; copy; copy = copy.firstChild) {
    if (original instanceof HTMLLIElement && copy instanceof HTMLLIElement) {
      first = { item: original, copy };
      const list = copy.parentNode;
      if (list instanceof HTMLOListElement) list.start = itemNumber(original, original.parentElement);
    }
    original = childWithStart(original, range);
  }
  // The checkbox of a task is before its text, so a selection that begins with the text doesn't contain it.
  const box = first?.item.querySelector(':scope > input');
  if (box && first?.copy.firstElementChild?.matches('span')) first.copy.prepend(box.cloneNode());
  return root;
}

/** Returns the selected part of some code exactly as it is, or null if anything else is selected, too. */
export function selectedCode(selected: Range): string | null {
  const words = fitToWords(selected);
  const code = words.collapsed ? null : codeAround(words);
  if (!code) return null;
  // The selection itself includes the indentation of its first line.
  const range = selected.cloneRange();
  if (!code.contains(range.startContainer)) range.setStart(code, 0);
  if (!code.contains(range.endContainer)) range.setEnd(code, code.childNodes.length);
  return range.toString();
}

export function codeAround({ commonAncestorContainer: ancestor }: Range): Element | null {
  const element = ancestor instanceof Element ? ancestor : ancestor.parentElement;
  return element?.closest('code') ?? null;
}

/**
 * Shrinks the selection to its text. Browsers can extend it to the start of the next block, which would add an empty
 * item or heading to the copy.
 */
export function fitToWords(selected: Range): Range {
  const range = selected.cloneRange();
  const words: Text[] = [];
  const texts = document.createTreeWalker(range.commonAncestorContainer, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode() as Text | null; text; text = texts.nextNode() as Text | null) {
    if (!range.intersectsNode(text) || text.parentElement?.closest('.code-header')) continue;
    const start = text === range.startContainer ? range.startOffset : 0;
    const end = text === range.endContainer ? range.endOffset : text.length;
    if (text.data.slice(start, end).trim() !== '') words.push(text);
  }
  const [first] = words;
  const last = words.at(-1);
  // A selection within one text node contains no other block.
  if (range.commonAncestorContainer instanceof Text) return range;
  if (!first || !last) {
    range.collapse();
    return range;
  }
  if (!range.startContainer.contains(first)) range.setStart(first, 0);
  if (!range.endContainer.contains(last)) range.setEnd(last, last.length);
  return range;
}

/**
 * Clones the empty list, table or code block around selected items, cells or code, which need it. Returns `root` for
 * any other ancestor.
 */
function cloneFrame(ancestor: Node | null, root: Element): Element {
  if (!(ancestor instanceof Element) || !ancestor.matches('ol, ul, table, thead, tbody, tr, pre, code')) return root;
  const frame = ancestor.cloneNode(false) as Element;
  // The direction of a table is set on the element around it.
  if (ancestor.matches('table') && ancestor.closest('[dir="rtl"]')) frame.setAttribute('dir', 'rtl');
  cloneFrame(ancestor.parentElement, root).append(frame);
  return frame;
}

function childWithStart(parent: Node | undefined, { startContainer, startOffset }: Range): Node | undefined {
  if (parent === startContainer) return parent.childNodes[startOffset];
  return parent && Array.from(parent.childNodes).find((child) => child.contains(startContainer));
}

export function itemNumber(item: Element, list: Element | null): number {
  const items = Array.from(list?.children ?? []);
  const index = items.indexOf(item);
  const numbered = items.findLastIndex((it, place) => place <= index && it.hasAttribute('value'));
  if (numbered >= 0) return Number(items[numbered]?.getAttribute('value')) + index - numbered;
  return (list instanceof HTMLOListElement ? list.start : 1) + index;
}
