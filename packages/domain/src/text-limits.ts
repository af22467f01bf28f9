// The maximum lengths of texts that users type, and of texts that come from the lab's server.

/** The maximum length of a reason or note for a change. */
export const REASON_MAX = 500;

export const PATIENT_MAX = { name: 200, phone: 50, address: 500 } as const;

/** The maximum length of one value of a test. */
export const VALUE_MAX = 500;

/** The maximum length of the remark on a test. */
export const REMARK_MAX = 2000;

/**
 * The maximum length of a name, phone or address from the lab's server. A text with millions of letters would freeze the lists.
 */
export const LOGGED_TEXT_MAX = 10_000;
