/** Nothing has the focus, since its control was removed or disabled. Some browsers move it from a disabled control a frame later. */
export function isFocusLost(): boolean {
  const focused = document.activeElement;
  return focused === null || focused === document.body || focused.matches(':disabled');
}
