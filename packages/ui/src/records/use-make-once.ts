import { useRef } from 'react';

type Listed = { id: string };

type Making<Row, Made> = {
  list: () => Promise<readonly Row[]>;
  /** Whether a listed record holds what is being sent. */
  isSent: (row: Row) => boolean;
  make: () => Promise<Made>;
};

/**
 * Finds the record that an earlier try made, though its answer was lost; ask before each try. It is the one that `listed`, the list
 * before the first try, lacked. While `listed` is null, being unread, it is read before the first try.
 */
export function useLostRecord(listed: readonly Listed[] | null) {
  const before = useRef<ReadonlySet<string>>(null);
  return {
    async find<Row extends Listed>({ list, isSent }: Pick<Making<Row, Row>, 'list' | 'isSent'>): Promise<Row | undefined> {
      const known = before.current;
      const made = known ? (await list()).find(row => !known.has(row.id) && isSent(row)) : undefined;
      before.current ??= new Set((listed ?? (await list())).map(({ id }) => id));
      return made;
    },
    /** It was made: the next one is another. */
    forget() {
      before.current = null;
    },
  };
}

/** Makes a record whose request names no id, and gives it with the id that it got. */
export function useMakeOnce(listed: readonly Listed[] | null) {
  const lost = useLostRecord(listed);

  return async function makeOnce<Row extends Listed, Made extends Listed>({
    make,
    ...sought
  }: Making<Row, Made>): Promise<Row | Made> {
    const record = (await lost.find(sought)) ?? (await make());
    lost.forget();
    return record;
  };
}
