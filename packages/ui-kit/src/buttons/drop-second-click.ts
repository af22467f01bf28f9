/**
 * The second click of a habitual double click, when the first one opened or closed something over the page: it would press
 * whatever now stands there. The next click elsewhere is meant.
 */
export function dropSecondClick(): void {
  window.addEventListener('click', drop, { capture: true, once: true });
}

function drop(event: MouseEvent) {
  if (event.detail < 2) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
