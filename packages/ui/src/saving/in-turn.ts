/** The last piece of work on each record that runs or waits. */
const lastOf = new Map<string, Promise<unknown>>();

/**
 * Begins once the work asked for before on the same record has ended. Where a record is read and sent back whole, one change
 * beside another would undo it.
 */
export function inTurn<Result>(recordId: string, work: () => Promise<Result>): Promise<Result> {
  const mine = Promise.allSettled([lastOf.get(recordId)]).then(work);
  lastOf.set(recordId, mine);
  const forget = () => {
    if (lastOf.get(recordId) === mine) lastOf.delete(recordId);
  };
  mine.then(forget, forget);
  return mine;
}
