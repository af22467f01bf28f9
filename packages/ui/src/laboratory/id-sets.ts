/** A set of ids in a screen's state. It is replaced, never changed in place. */
export type Ids = ReadonlySet<string>;

export const NO_IDS: Ids = new Set();

export const idsOf = (tests: readonly { labTestId: string }[]): Ids => new Set(tests.map(({ labTestId }) => labTestId));

export const addIds = (ids: Ids, ...more: readonly string[]): Ids => new Set([...ids, ...more]);

export const removeId = (ids: Ids, gone: string): Ids => new Set([...ids].filter(id => id !== gone));
