import { DOUBLE_CLICK_MS } from '../tables/double-click-guard.ts';

/**
 * For what moves the keyboard to another button once Enter was pressed: a dialog that closes, a button that turns off. A second
 * quick press of Enter, or the first one held on, was meant for what had the keyboard before. Any other key, Enter in a field, and
 * whatever follows a press of the pointer, is meant.
 */
export function dropSecondEnter(): void {
  let timer = setTimeout(stop, DOUBLE_CLICK_MS);
  let isSecond = true;
  function hear(event: KeyboardEvent) {
    const { key, target, ctrlKey, metaKey, repeat } = event;
    const isLate = repeat || isSecond;
    if (!isLate || key !== 'Enter' || ctrlKey || metaKey || !(target instanceof HTMLButtonElement)) return stop();
    isSecond = false;
    clearTimeout(timer);
    timer = setTimeout(stop, DOUBLE_CLICK_MS);
    event.preventDefault();
    event.stopPropagation();
  }
  function stop() {
    clearTimeout(timer);
    window.removeEventListener('keydown', hear, true);
    window.removeEventListener('pointerdown', stop, true);
  }
  window.addEventListener('keydown', hear, true);
  window.addEventListener('pointerdown', stop, true);
}
