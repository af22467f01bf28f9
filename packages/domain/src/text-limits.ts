// How much a person may write.

/** A reason or note given for a change. */
export const REASON_MAX = 500;

/** A patient's details. */
export const PATIENT_MAX = { name: 200, phone: 50, address: 500 } as const;

/** One value of a test. */
export const VALUE_MAX = 500;

/** What is remarked on a test. */
export const REMARK_MAX = 2000;
