/**
 * The page receives this event before the application closes the window, but not if the user closes it. Listeners can push
 * promises to `detail`, for which the application waits briefly.
 */
export const LAST_SAVE_EVENT = 'orvane-last-save';
