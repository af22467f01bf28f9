/** For each record, the last task that is running or waiting. */
const lastOf = new Map<string, Promise<unknown>>();

/** Runs tasks for the same record one after another, so that none overwrites another's change. */
export function runOneAfterAnother<Result>(recordId: string, work: () => Promise<Result>): Promise<Result> {
  const mine = Promise.allSettled([lastOf.get(recordId)]).then(work);
  lastOf.set(recordId, mine);
  const forget = () => {
    if (lastOf.get(recordId) === mine) lastOf.delete(recordId);
  };
  mine.then(forget, forget);
  return mine;
}
