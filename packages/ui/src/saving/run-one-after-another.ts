/** For each record, the last task that is running or waiting. */
const lastOf = new Map<string, Promise<unknown>>();

/**
 * Runs tasks for the same record one after another. A task that loads a whole record, changes it and sends it back would
 * otherwise undo a change made at the same time.
 */
export function runOneAfterAnother<Result>(recordId: string, work: () => Promise<Result>): Promise<Result> {
  const mine = Promise.allSettled([lastOf.get(recordId)]).then(work);
  lastOf.set(recordId, mine);
  const forget = () => {
    if (lastOf.get(recordId) === mine) lastOf.delete(recordId);
  };
  mine.then(forget, forget);
  return mine;
}
