import { DOUBLE_CLICK_MS } from '../tables/double-click-guard.ts';

/**
 * The second of two quick presses of Enter: the first confirmed a dialog and closed it, and this one would press the button that
 * opened it. So would the first one, held on. Any other key, Enter in a field, and whatever follows a press of the pointer, is
 * meant.
 */
export function dropLateEnter(): void {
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
