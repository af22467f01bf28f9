// How much a person may write.

/** A reason or note given for a change. */
export const REASON_MAX = 500;

/** One value of a test. */
export const VALUE_MAX = 500;

/** What is remarked on a test. */
export const REMARK_MAX = 2000;
