/** Call this when Tab is pressed. The focus then skips the element once, because an inert element can't be focused. */
export function skipForThisTab(element: HTMLElement) {
  element.inert = true;
  setTimeout(() => {
    element.inert = false;
  });
}
