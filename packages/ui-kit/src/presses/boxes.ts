const CONTROLS =
  'button, a, input, select, textarea, summary, label, tr[tabindex], [contenteditable], [role=button], [role=menuitem]';

/** The control that a press on `target` reaches. */
export const controlOf = (target: EventTarget | null): Element | null =>
  target instanceof Element ? target.closest(CONTROLS) : null;

const PRESSED = ['button', 'submit', 'checkbox', 'radio', 'file', 'range', 'color'].map(type => `[type=${type}]`).join();

/** A box to type in, or a choice that letters change. */
export const isTypingField = (target: unknown): target is HTMLElement =>
  target instanceof HTMLElement && target.matches(`input:not(${PRESSED}), textarea, select, [contenteditable]`);

/** The box was removed, hidden or disabled. */
export const isGone = (box: Element): boolean => !box.isConnected || box.matches(':disabled') || !box.checkVisibility();
