import { MyDayQuery, toCollect, type UseCaseContext } from '@orvane/application';
import type { CoreParts } from './core-parts.ts';
import type { CounterCore } from './counter-core.ts';
import { queuedMyDay } from './repositories/queued-reads.ts';

export type HomeCore = ReturnType<typeof homeCore>;

/** As many as the list of invoices with money due shows, to which the figure leads. */
const MOST_DUE = 100;

/** What greets a person on the first screen. */
export function homeCore({ stores, clock, contexts }: CoreParts, invoicing: CounterCore) {
  const myDay = new MyDayQuery({ queries: queuedMyDay(stores.myDay, stores.queued), clock, timeZone: contexts.timeZone });
  return {
    /** The person's own figures for today, as far as their permissions go. */
    myDay: myDay.run.bind(myDay),
    /** Every invoice with a balance due, whatever became of its report. */
    toCollect: async (ctx: UseCaseContext) => toCollect(await invoicing.list(ctx, { dueOnly: true, limit: MOST_DUE })),
  };
}
