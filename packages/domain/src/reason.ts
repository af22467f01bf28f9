/** The longest reason or note that a person can give for a change. */
export const REASON_MAX = 500;
