const CONTROLS =
  'button, a, input, select, textarea, summary, label, tr[tabindex], [contenteditable], [role=button], [role=menuitem]';

/** Returns the control that a press on `target` activates, or null if there is none. */
export const controlOf = (target: EventTarget | null): Element | null =>
  target instanceof Element ? target.closest(CONTROLS) : null;

const PRESSED = ['button', 'submit', 'checkbox', 'radio', 'file', 'range', 'color'].map(type => `[type=${type}]`).join();

/** Whether typing changes the element: a text box, or a selection list, in which letters choose an option. */
export const isFieldChangedByTyping = (target: unknown): target is HTMLElement =>
  target instanceof HTMLElement && target.matches(`input:not(${PRESSED}), textarea, select, [contenteditable]`);

export const isGone = (box: Element): boolean => !box.isConnected || box.matches(':disabled') || !box.checkVisibility();
