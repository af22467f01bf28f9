/**
 * The name of an event that the page receives before the program closes its window. Listeners add promises to the array in
 * `detail`, for example to save typed values. The window waits a moment for these promises before it closes.
 */
export const LAST_SAVE_EVENT = 'orvane-last-save';
