import { isFocusLost } from './focus-lost.ts';

/** The button that lost the focus because it was disabled, until the next frame is drawn. */
let gaveUp: HTMLButtonElement | null = null;

/** Some browsers take the focus from a button as soon as it is disabled. Nothing could tell later which button had it. */
export function trackDisabledFocusedButton(): () => void {
  const end = new AbortController();
  window.addEventListener('focusout', ({ target }) => target instanceof HTMLButtonElement && target.disabled && note(target), {
    capture: true,
    signal: end.signal,
  });
  return () => end.abort();
}

function note(button: HTMLButtonElement): void {
  gaveUp = button;
  requestAnimationFrame(() =>
    setTimeout(() => {
      gaveUp = null;
    }),
  );
}

/**
 * Other browsers take the focus from a disabled button only with the next frame, and until then the keys would be lost in it. A button
 * that is enabled again by then keeps the focus.
 */
export function correctDisabledButtonFocus(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLButtonElement && focused.disabled) focused.blur();
  else if (gaveUp?.disabled === false && isFocusLost()) gaveUp.focus({ preventScroll: true });
}
