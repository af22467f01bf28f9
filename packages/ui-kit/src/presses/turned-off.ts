import { isFocusLost } from './focus-lost.ts';

/** The button that lost the focus because it was disabled. It is forgotten after the next frame. */
let gaveUp: HTMLButtonElement | null = null;

/**
 * Remembers which button lost the focus when it was disabled. Some browsers remove the focus at once, and nothing shows later
 * which button had it.
 */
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
 * Called when a button is disabled or enabled. Removes the focus from a disabled button, because keys pressed there would be
 * lost. Gives the focus back if the button is enabled again before the next frame.
 */
export function removeOrRestoreButtonFocus(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLButtonElement && focused.disabled) focused.blur();
  else if (gaveUp?.disabled === false && isFocusLost()) gaveUp.focus({ preventScroll: true });
}
