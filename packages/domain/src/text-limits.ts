// How much a person may write, and how much is kept of what the lab's server sends.

/** A reason or note given for a change. */
export const REASON_MAX = 500;

/** A patient's details. */
export const PATIENT_MAX = { name: 200, phone: 50, address: 500 } as const;

/** One value of a test. */
export const VALUE_MAX = 500;

/** What is remarked on a test. */
export const REMARK_MAX = 2000;

/** A person's name, phone or address from the lab's server: with one of millions of letters lists stand still. */
export const LOGGED_TEXT_MAX = 10_000;
