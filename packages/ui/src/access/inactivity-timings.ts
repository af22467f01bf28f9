/** How often the idle timer checks the time, in ms. */
export const CHECK_MS = 1000;

/** The window events that count as user activity. */
export const ACTIVITY = ['keydown', 'pointerdown', 'pointermove', 'wheel'] as const;
