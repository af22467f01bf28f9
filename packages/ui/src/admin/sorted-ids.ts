/** Removes duplicates and sorts the ids, so that lists with the same choices are equal. */
export const sortedIds = (ids: readonly string[]): string[] => [...new Set(ids)].sort();
