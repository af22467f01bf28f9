/** How often the idle timer looks at the clock, in ms. */
export const CHECK_MS = 1000;

/** The window events that count as someone at the computer. */
export const ACTIVITY = ['keydown', 'pointerdown', 'pointermove', 'wheel'] as const;
