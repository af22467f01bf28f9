/** The last piece of work on each record. */
const lastOf = new Map<string, Promise<unknown>>();

/**
 * Begins once the work asked for before on the same record has ended. Where a record is read and sent back whole, one change
 * beside another would undo it.
 */
export function inTurn<Result>(recordId: string, work: () => Promise<Result>): Promise<Result> {
  const mine = Promise.allSettled([lastOf.get(recordId)]).then(work);
  lastOf.set(recordId, mine);
  return mine;
}
