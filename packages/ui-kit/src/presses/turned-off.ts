import { isFocusLost } from './focus-lost.ts';

/** The button that turned off while it had the keyboard, until the next frame is drawn. */
let gaveUp: HTMLButtonElement | null = null;

/** Some browsers take the keyboard from a button in the very moment it turns off: nothing that looks later can tell who had it. */
export function hearTurnedOff(): () => void {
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
 * Other browsers take the keyboard from a button that is off only once they have drawn it so, and until then what surrounds the button
 * would swallow the keys. One that is on again by then, since its work took no time, keeps the keyboard all the same.
 */
export function settleKeyboard(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLButtonElement && focused.disabled) focused.blur();
  else if (gaveUp?.disabled === false && isFocusLost()) gaveUp.focus({ preventScroll: true });
}
