/**
 * Drops the second click of a habitual double click, for what puts something else under the pointer with the first one: a dialog
 * or a menu that opens or closes, another screen. The next click elsewhere is meant.
 */
export function dropSecondClick(): void {
  // Its press alone would take the focus from what has just opened.
  for (const part of ['mousedown', 'click'] as const) window.addEventListener(part, drop, { capture: true, once: true });
}

function drop(event: MouseEvent) {
  if (event.detail < 2) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
