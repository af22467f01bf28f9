/**
 * Sent to the page before the window closes for any reason but the person's own: its `detail` is a list, and the window stays
 * open for a moment until the promises are settled that listeners have put there.
 */
export const LAST_SAVE = 'orvane-last-save';
