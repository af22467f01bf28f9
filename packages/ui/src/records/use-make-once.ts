import { useRef } from 'react';
import { codeOf } from '../words/refusal.ts';

type Listed = { id: string };

type Sought<Row> = {
  list: () => Promise<readonly Row[]>;
  /**
   * Returns true if `row` has the values that are being sent. An earlier request may have created this record although its
   * response was lost. Then it isn't created again.
   */
  isSent: (row: Row) => boolean;
};

type Making<Row, Made> = Sought<Row> & {
  make: () => Promise<Made>;
  /**
   * If an earlier attempt created the record but the response was lost, this updates that record with the edited text. Leave this
   * out if the edited text belongs to a different record, such as a statement for another month.
   */
  change?: (made: Row) => Promise<Row | Made>;
};

/** Whether the server may have processed the request in spite of this error. */
export const isAnswerLost = (error: unknown) => ['SERVER_ERROR', 'OFFLINE'].includes(codeOf(error));

/**
 * If the response to a save request is lost, the server may still have created the record. This hook finds that record, so that
 * saving again creates no duplicate. `listed` contains the records before the first save. If it is null, they are loaded. If
 * several forms share this hook, pass a different text as `form` for each.
 */
export function useRecordAfterLostResponse<Row extends Listed>(listed: readonly Listed[] | null, form = '') {
  const before = useRef<ReadonlySet<string>>(null);
  const lost = useRef<readonly { form: string; isIt: (row: Row) => boolean }[]>([]);
  return {
    /**
     * Finds a record that was created although the server's response was lost. Call this before creating a record, to avoid
     * duplicates.
     */
    async find({ list, isSent }: Sought<Row>): Promise<Row | undefined> {
      const known = before.current;
      const since = known ? (await list()).filter(({ id }) => !known.has(id)) : [];
      before.current ??= new Set((listed ?? (await list())).map(({ id }) => id));
      const isLost = (row: Row) => lost.current.some(one => one.form === form && one.isIt(row));
      const made = since.find(isSent) ?? since.find(isLost);
      // If `made` was found, an earlier attempt created this record, but its response was lost. Later attempts recognise the
      // record by its id, because its values may change.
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
    /**
     * Call this after a record was created. Otherwise the next new record could be mistaken for another attempt to create the
     * same one.
     */
    forget() {
      before.current = null;
      lost.current = [];
    },
  };
}

/**
 * Creates a record whose id is chosen by the server, and returns it. If an earlier attempt has already created the record,
 * returns that record. If the user has edited the form since that attempt, `change` updates the record first.
 */
export function useMakeOnce<Row extends Listed>(listed: readonly Row[] | null, form?: string) {
  const lost = useRecordAfterLostResponse<Row>(listed, form);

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
