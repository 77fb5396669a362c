import { latinKey } from '../../common/latinKey';

/** Whether a key pressed outside all text fields is meant for one: the user types or pastes. */
export function isWritingKey(event: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey } = event;
  const isText = [...key].length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey;
  const isPaste = latinKey(event).toLowerCase() === 'v' && (ctrlKey || metaKey) && !altKey;
  return isText || isPaste;
}
