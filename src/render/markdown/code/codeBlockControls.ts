import { t } from '../../../i18n/translate';

export function readCodeBlock(pre: Element): string {
  return pre.querySelector('code')?.textContent ?? '';
}

/** Copies the code to the clipboard. Resolves to false if there is no code or the clipboard can't be written. */
export async function copyCodeBlock(pre: Element): Promise<boolean> {
  const code = readCodeBlock(pre);
  if (!code) return false;
  try {
    await navigator.clipboard.writeText(code);
    return true;
  } catch {
    // The page may not write to the clipboard at the moment. The button then keeps its label.
    return false;
  }
}

export function labelCopyButton(pre: Element, isCopied: boolean): void {
  const label = pre.querySelector('.code-copy-label');
  if (label) label.textContent = isCopied ? t('chat.action.copied') : t('chat.action.copy');
}

export function setCodeBlockOpen(pre: Element, isOpen: boolean): void {
  pre.classList.toggle('code-collapsed', !isOpen);
  if (isOpen) pre.classList.remove('code-growing');
  for (const hidden of pre.querySelectorAll<HTMLElement>('.code-fade, .code-expand-bar .code-open-btn')) {
    hidden.style.display = isOpen ? 'none' : '';
  }
  const button = pre.querySelector('.code-show-all-btn, .code-collapse-btn');
  if (!button) return;
  button.classList.toggle('code-show-all-btn', !isOpen);
  button.classList.toggle('code-collapse-btn', isOpen);
  button.textContent = isOpen
    ? t('chat.collapse.action')
    : t('community.code.show_all', { count: readCodeBlock(pre).split('\n').length });
}
