/**
 * The name of an event that the page receives before the window is closed by anything but the user. Listeners add promises to the
 * array in `detail`. The window waits a moment for these promises before it closes.
 */
export const LAST_SAVE_EVENT = 'orvane-last-save';
