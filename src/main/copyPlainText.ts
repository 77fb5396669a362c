import { isTextField } from '../kit/isTextField';

/**
 * Copies selected text without styles. Otherwise other programs would also paste the colours of the dark theme. Views
 * that copy something else have done so before.
 */
export function copyPlainText(): void {
  document.addEventListener('copy', (event) => {
    const text = window.getSelection()?.toString();
    if (event.defaultPrevented || !text || isTextField(event.target)) return;
    event.preventDefault();
    event.clipboardData?.setData('text/plain', text);
  });
}
