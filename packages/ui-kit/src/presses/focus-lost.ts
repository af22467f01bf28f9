/** What had the keyboard has gone or turned off. Some browsers take it from a control that is off only with their next frame. */
export function isFocusLost(): boolean {
  const focused = document.activeElement;
  return focused === null || focused === document.body || focused.matches(':disabled');
}
