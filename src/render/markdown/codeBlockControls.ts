import { t } from '../../i18n/translate';

const COPIED_MS = 2000;

export function readCodeBlock(pre: Element | null): string {
  return pre?.querySelector('code')?.textContent ?? '';
}

/** Says "Copied!" on the button for two seconds. Answers whether there was anything to copy and a place for it. */
export async function copyCodeBlock(button: Element): Promise<boolean> {
  const code = readCodeBlock(button.closest('pre'));
  if (!code || !navigator.clipboard) return false;
  try {
    await navigator.clipboard.writeText(code);
  } catch {
    // The page may not write to the clipboard now; the button then keeps its text.
    return false;
  }
  const label = button.querySelector('.code-copy-label');
  if (label) {
    label.textContent = t('chat.action.copied');
    setTimeout(() => {
      if (label.isConnected) label.textContent = t('chat.action.copy');
    }, COPIED_MS);
  }
  return true;
}

export function expandCodeBlock(pre: Element): void {
  setCollapsed(pre, false);
}

export function collapseCodeBlock(pre: Element): void {
  setCollapsed(pre, true);
}

function setCollapsed(pre: Element, isCollapsed: boolean): void {
  pre.classList.toggle('code-collapsed', isCollapsed);
  for (const hidden of pre.querySelectorAll<HTMLElement>('.code-fade, .code-expand-bar .code-open-btn')) {
    hidden.style.display = isCollapsed ? '' : 'none';
  }
  const button = pre.querySelector('.code-show-all-btn, .code-collapse-btn');
  if (!button) return;
  button.classList.toggle('code-show-all-btn', isCollapsed);
  button.classList.toggle('code-collapse-btn', !isCollapsed);
  button.textContent = isCollapsed ? showAllText(readCodeBlock(pre)) : t('chat.collapse.action');
}

function showAllText(code: string): string {
  return t('community.code.show_all', { count: code.split('\n').length });
}
