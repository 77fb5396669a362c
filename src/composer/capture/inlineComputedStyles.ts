/** Copies the computed styles of an element and its content into its clone, which then looks the same anywhere. */
export function inlineComputedStyles(source: Element, clone: Element): void {
  // Read before the pseudo-elements are added to the clone as children.
  const clonedChildren = [...clone.children];
  clone.setAttribute('style', toInlineStyle(getComputedStyle(source)));
  const before = pseudoElementAsSpan(source, '::before');
  const after = pseudoElementAsSpan(source, '::after');
  if (before) clone.prepend(before);
  if (after) clone.append(after);

  for (const [index, child] of [...source.children].entries()) {
    const clonedChild = clonedChildren[index];
    if (clonedChild) inlineComputedStyles(child, clonedChild);
  }
}

function pseudoElementAsSpan(source: Element, pseudoElement: '::before' | '::after'): HTMLElement | null {
  const styles = getComputedStyle(source, pseudoElement);
  const { content } = styles;
  const text = content.replace(/^["']/, '').replace(/["']$/, '');
  if (['', 'none', 'normal'].includes(text)) return null;
  const span = document.createElement('span');
  span.setAttribute('style', toInlineStyle(styles));
  span.textContent = text;
  return span;
}

/** Custom properties are left out: the values that use them are already resolved. */
function toInlineStyle(styles: CSSStyleDeclaration): string {
  return [...styles]
    .filter((name) => !name.startsWith('--'))
    .map((name) => `${name}: ${styles.getPropertyValue(name)};`)
    .join('');
}
