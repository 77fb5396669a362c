/** A copy of what is selected. Lists keep their kind and their numbers, and cells their table, also when they are cut. */
export function cloneSelected(range: Range): Element {
  const ancestor = range.commonAncestorContainer;
  const root = document.createElement('div');
  const content = cloneFrame(ancestor, root);
  content.append(range.cloneContents());

  // Down to the beginning of the selection, each list may lack its first items.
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
  // The box of a task stands before its words, with which the selection begins.
  const box = first?.item.querySelector(':scope > input');
  if (box && first?.copy.firstElementChild?.matches('span')) first.copy.prepend(box.cloneNode());
  return root;
}

/** The empty list or table for items and cells, which mean nothing without it. For anything else, the root itself. */
function cloneFrame(ancestor: Node | null, root: Element): Element {
  if (!(ancestor instanceof Element) || !ancestor.matches('ol, ul, table, thead, tbody, tr')) return root;
  const frame = ancestor.cloneNode(false) as Element;
  cloneFrame(ancestor.parentElement, root).append(frame);
  return frame;
}

function childWithStart(parent: Node | undefined, { startContainer, startOffset }: Range): Node | undefined {
  if (parent === startContainer) return parent.childNodes[startOffset];
  return parent && Array.from(parent.childNodes).find((child) => child.contains(startContainer));
}

export function itemNumber(item: Element, list: Element | null): number {
  const first = list instanceof HTMLOListElement ? list.start : 1;
  return first + Array.from(list?.children ?? []).indexOf(item);
}
