export const DOUBLE_CLICK_MS = 500;

let endGuard: (() => void) | null = null;

/**
 * Catches the second click of a habitual double click, which would press whatever the opened row now shows under the
 * pointer. It outlives the table, since that is often gone by then.
 */
export function guardDoubleClick(): void {
  endGuard?.();
  const catchClick = (event: MouseEvent) => {
    endGuard?.();
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const timer = setTimeout(() => endGuard?.(), DOUBLE_CLICK_MS);
  endGuard = () => {
    clearTimeout(timer);
    window.removeEventListener('click', catchClick, true);
    endGuard = null;
  };
  window.addEventListener('click', catchClick, true);
}
