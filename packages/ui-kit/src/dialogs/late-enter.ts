import { DOUBLE_CLICK_MS } from '../tables/double-click-guard.ts';

/**
 * The second of two quick presses of Enter: the first confirmed a dialog and closed it, and this one would press the button that
 * opened it. Any other key, Enter in a field, and whatever follows a press of the pointer, is meant.
 */
export function dropLateEnter(): void {
  function hear(event: KeyboardEvent) {
    stop();
    const { key, target, ctrlKey, metaKey } = event;
    if (key !== 'Enter' || ctrlKey || metaKey || !(target instanceof HTMLButtonElement)) return;
    event.preventDefault();
    event.stopPropagation();
  }
  function stop() {
    clearTimeout(timer);
    window.removeEventListener('keydown', hear, true);
    window.removeEventListener('pointerdown', stop, true);
  }
  const timer = setTimeout(stop, DOUBLE_CLICK_MS);
  window.addEventListener('keydown', hear, true);
  window.addEventListener('pointerdown', stop, true);
}
