/** Without repeats and in one order, so that the same choices are the same list. */
export const sortedIds = (ids: readonly string[]): string[] => [...new Set(ids)].sort();
