/** The time between two checks of whether the user is idle, in milliseconds. */
export const CHECK_MS = 1000;

/** The window events that count as user activity. */
export const ACTIVITY = ['keydown', 'pointerdown', 'pointermove', 'wheel'] as const;
