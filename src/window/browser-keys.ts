// The browser's own keys for what is none of this window's: its search, which would still show what the last person looked for
// once the screen is locked; other windows, which are closed again in view; its help, its task list and its text cursor.
const ALONE = ['F1', 'F3', 'F7'];
const WITH_CTRL = ['KeyF', 'KeyG', 'KeyH', 'KeyJ', 'KeyN', 'KeyO', 'KeyT', 'KeyU'];

const isBrowsers = ({ code, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean =>
  ALONE.includes(code) || (shiftKey && code === 'Escape') || ((ctrlKey || metaKey) && !altKey && WITH_CTRL.includes(code));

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
