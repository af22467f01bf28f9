/** Checks for disabled controls too, because some browsers leave the focus on them until the next frame. */
export function isFocusLost(): boolean {
  const focused = document.activeElement;
  return focused === null || focused === document.body || focused.matches(':disabled');
}
