import { flushSync } from 'react-dom';

/** Call this before an action by a shortcut key or timer, because some fields save only when they lose the focus. */
export function blurFocusedField(): HTMLElement | null {
  const field = document.querySelector<HTMLElement>('main :focus');
  flushSync(() => field?.blur());
  return field;
}
