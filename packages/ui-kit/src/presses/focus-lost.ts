/**
 * Whether no control has the focus, because the focused control was removed or disabled. Some browsers leave the focus on a
 * disabled control until the next frame.
 */
export function isFocusLost(): boolean {
  const focused = document.activeElement;
  return focused === null || focused === document.body || focused.matches(':disabled');
}
