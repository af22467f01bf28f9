/** What takes a press, as the person sees it. */
export interface Taker {
  control: Element | null;
  /** What it says, and the record that it stands with. */
  words: string;
}

const CONTROLS =
  'button, a, input, select, textarea, summary, label, tr[tabindex], [contenteditable], [role=button], [role=menuitem]';

/** Its state counts too: a menu's button would close the menu that it has just opened. */
const STATES = ['aria-label', 'aria-expanded', 'aria-pressed'];

export const controlOf = (target: EventTarget | null): Element | null =>
  target instanceof Element ? target.closest(CONTROLS) : null;

export function takerOf(target: EventTarget | null): Taker {
  const control = controlOf(target);
  if (!control || isBox(control)) return { control, words: '' };
  const record = control.closest('section')?.querySelector('[data-record]')?.textContent;
  return { control, words: [wordsOn(control), record, ...STATES.map(state => control.getAttribute(state))].join('\n') };
}

/** Without its signs: the arrow of a heading turns with each press, and may. */
function wordsOn(control: Element): string | null {
  const copy = control.cloneNode(true) as Element;
  for (const sign of copy.querySelectorAll('[aria-hidden]')) sign.remove();
  return copy.textContent;
}

/** Whether Enter does something there: it presses the control, or one that the page names as pressed by it. */
export const takesEnter = (target: EventTarget | null): boolean =>
  target instanceof Element && (takerOf(target).control ?? target.querySelector('[aria-keyshortcuts=Enter]:enabled')) !== null;

export const isSame = (one: Taker, other: Taker): boolean => one.control === other.control && one.words === other.words;

const PRESSED = ['button', 'submit', 'checkbox', 'radio', 'file', 'range', 'color'].map(type => `[type=${type}]`).join();

/** A box to type in, or a choice that letters move. */
export const isBox = (target: unknown): target is HTMLElement =>
  target instanceof HTMLElement && target.matches(`input:not(${PRESSED}), textarea, select, [contenteditable]`);
