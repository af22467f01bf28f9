import { useRef } from 'react';

type Listed = { id: string };

type Making<Row, Made> = {
  list: () => Promise<readonly Row[]>;
  /** Whether a listed record holds what is being sent. */
  isSent: (row: Row) => boolean;
  make: () => Promise<Made>;
};

/**
 * Makes a record whose request names no id, and gives it with the id that it got. After a refusal, which may be a lost answer, the
 * list is read first: a record there that `listed`, the list before the first try, lacked is taken for the one that was to be made.
 * While `listed` is null, being unread, it is read before the first try.
 */
export function useMakeOnce(listed: readonly Listed[] | null) {
  const before = useRef<ReadonlySet<string>>(null);

  return async function makeOnce<Row extends Listed, Made extends Listed>({
    list,
    isSent,
    make,
  }: Making<Row, Made>): Promise<Row | Made> {
    const known = before.current;
    const made = known && (await list()).find(row => !known.has(row.id) && isSent(row));
    before.current ??= new Set((listed ?? (await list())).map(({ id }) => id));
    const record = made ?? (await make());
    before.current = null;
    return record;
  };
}
