// Disables browser shortcuts that make no sense in this window. The browser's search would show the last search text even on the
// lock screen. The other shortcuts print the page, or open new windows, help, the task manager or caret browsing.
import { physicalKeyOf } from '@orvane/ui-kit';

const ALONE = ['F1', 'F3', 'F7'];
const WITH_CTRL = ['KeyF', 'KeyG', 'KeyH', 'KeyJ', 'KeyN', 'KeyO', 'KeyP', 'KeyT', 'KeyU'];

function isBrowsers(event: KeyboardEvent): boolean {
  const place = physicalKeyOf(event);
  if (ALONE.includes(place) || (event.shiftKey && place === 'Escape')) return true;
  return (event.ctrlKey || event.metaKey) && !event.altKey && WITH_CTRL.includes(place);
}

/**
 * Disables the browser's own keyboard shortcuts, but only after all other listeners have run. Screens use some of the same keys,
 * and ignore events whose default action is already prevented. `PressGuard` also has a listener that must run late, and adds it
 * when the window receives the key. The listener that disables the shortcut must run even later, so it is added when the document
 * receives the key.
 */
export function disableBrowserShortcuts(): void {
  document.addEventListener(
    'keydown',
    event => {
      const stop = (heard: KeyboardEvent) => heard === event && heard.preventDefault();
      if (isBrowsers(event)) addEventListener('keydown', stop, { once: true });
    },
    { capture: true },
  );
}
