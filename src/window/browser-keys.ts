// The browser's own keys for what is none of this window's: its search, which would still show what the last person looked for
// once the screen is locked; other windows, which are closed again in view; its help, its task list and its text cursor.
import { placeOf } from '@orvane/ui-kit';

const ALONE = ['F1', 'F3', 'F7'];
const WITH_CTRL = ['KeyF', 'KeyG', 'KeyH', 'KeyJ', 'KeyN', 'KeyO', 'KeyT', 'KeyU'];

function isBrowsers(event: KeyboardEvent): boolean {
  const place = placeOf(event);
  if (ALONE.includes(place) || (event.shiftKey && place === 'Escape')) return true;
  return (event.ctrlKey || event.metaKey) && !event.altKey && WITH_CTRL.includes(place);
}

/** Each is stopped after all others heard it: a screen that has the key for itself passes by what was stopped before. */
export function stopBrowserKeys(): void {
  addEventListener(
    'keydown',
    event => {
      const stop = (heard: KeyboardEvent) => heard === event && heard.preventDefault();
      if (isBrowsers(event)) addEventListener('keydown', stop, { once: true });
    },
    { capture: true },
  );
}
