const CONTROLS =
  'button, a, input, select, textarea, summary, label, tr[tabindex], [contenteditable], [role=button], [role=menuitem]';

/** Returns the control that a press on `target` activates, or null if there is none. */
export const controlOf = (target: EventTarget | null): Element | null =>
  target instanceof Element ? target.closest(CONTROLS) : null;

const PRESSED = ['button', 'submit', 'checkbox', 'radio', 'file', 'range', 'color'].map(type => `[type=${type}]`).join();

/** Whether typing changes the element: a text box, or a selection list, in which letters choose an option. */
export const isFieldChangedByTyping = (target: unknown): target is HTMLElement =>
  target instanceof HTMLElement && target.matches(`input:not(${PRESSED}), textarea, select, [contenteditable]`);

/** Whether the element is a text box for a number that can't contain letters. */
export const isNumberField = (target: unknown): boolean =>
  target instanceof Element &&
  target.matches('[inputmode=decimal]:not([data-takes-letters]), [inputmode=numeric]:not([data-takes-letters])');

/** Whether a click has no effect, because it is neither on an enabled control nor on a scroll bar. */
export const isClickOnNothing = (click: PointerEvent): boolean =>
  !isOnScrollBar(click) && controlOf(click.target)?.matches(':disabled') !== false;

export const isGone = (box: Element): boolean => !box.isConnected || box.matches(':disabled') || !box.checkVisibility();

/** Whether the press is on the element's scroll bar, beside its content. Inline elements have none, and report a size of 0. */
export const isOnScrollBar = ({ target, offsetX, offsetY }: PointerEvent): boolean =>
  target instanceof Element &&
  !controlOf(target) &&
  target.clientWidth > 0 &&
  (offsetX >= target.clientWidth || offsetY >= target.clientHeight);
