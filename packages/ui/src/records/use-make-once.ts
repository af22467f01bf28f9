import { useRef } from 'react';
import { codeOf } from '../words/refusal.ts';

type Listed = { id: string };

type Sought<Row> = {
  list: () => Promise<readonly Row[]>;
  /** Whether a listed record holds what is being sent. */
  isSent: (row: Row) => boolean;
};

type Making<Row, Made> = Sought<Row> & {
  make: () => Promise<Made>;
  /** Saves over the record that an earlier try made what was typed since. Left out where that would be another record. */
  change?: (made: Row) => Promise<Row | Made>;
};

/** The server may have done all the same what it was asked. */
const isAnswerLost = (error: unknown) => ['SERVER_ERROR', 'OFFLINE'].includes(codeOf(error));

/**
 * Finds the record that an earlier try made, though its answer was lost and more was typed since. It is one that `listed`, the list
 * before the first try, lacked. While `listed` is null, being unread, it is read before the first try. `form` tells the forms apart
 * that one hook serves: what another one made is another record.
 */
export function useLostRecord<Row extends Listed>(listed: readonly Listed[] | null, form = '') {
  const before = useRef<ReadonlySet<string>>(null);
  const lost = useRef<readonly { form: string; isIt: (row: Row) => boolean }[]>([]);
  return {
    /** Ask before each try. */
    async find({ list, isSent }: Sought<Row>): Promise<Row | undefined> {
      const known = before.current;
      const since = known ? (await list()).filter(({ id }) => !known.has(id)) : [];
      before.current ??= new Set((listed ?? (await list())).map(({ id }) => id));
      const isLost = (row: Row) => lost.current.some(one => one.form === form && one.isIt(row));
      const made = since.find(isSent) ?? since.find(isLost);
      // It stays the one, whatever is saved over it.
      if (made) lost.current = [{ form, isIt: ({ id }) => id === made.id }];
      return made;
    },
    async make<Made>(isSent: Sought<Row>['isSent'], make: () => Promise<Made>): Promise<Made> {
      try {
        return await make();
      } catch (error) {
        if (isAnswerLost(error)) lost.current = [...lost.current, { form, isIt: isSent }];
        throw error;
      }
    },
    /** It was made: the next one is another. */
    forget() {
      before.current = null;
      lost.current = [];
    },
  };
}

/** Makes a record whose request names no id, and gives it with the id that it got. */
export function useMakeOnce<Row extends Listed>(listed: readonly Row[] | null, form?: string) {
  const lost = useLostRecord<Row>(listed, form);

  async function takeOrMake<Made>({ make, change, ...sought }: Making<Row, Made>): Promise<Row | Made> {
    const made = await lost.find(sought);
    if (made && sought.isSent(made)) return made;
    return made && change ? change(made) : lost.make(sought.isSent, make);
  }
  return async function makeOnce<Made>(making: Making<Row, Made>): Promise<Row | Made> {
    const record = await takeOrMake(making);
    lost.forget();
    return record;
  };
}
