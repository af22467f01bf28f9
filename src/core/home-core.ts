import { MyDayQuery, toCollect, type UseCaseContext } from '@orvane/application';
import type { CoreParts } from './core-parts.ts';
import type { CounterCore } from './counter-core.ts';
import { queuedMyDay } from './repositories/queued-reads.ts';

export type HomeCore = ReturnType<typeof homeCore>;

/** The back end's functions for the home screen. */
export function homeCore({ stores, clock, contexts }: CoreParts, invoicing: CounterCore) {
  const myDay = new MyDayQuery({ queries: queuedMyDay(stores.myDay, stores.queued), clock, timeZone: contexts.timeZone });
  return {
    /** The user's own figures for today, limited by their permissions. */
    myDay: myDay.run.bind(myDay),
    /**
     * All invoices with a balance due, including those whose tests are finished. The filter "Due" of the invoice list shows only
     * the newest of them.
     */
    toCollect: async (ctx: UseCaseContext) => toCollect(await invoicing.list(ctx, { dueOnly: true, limit: Infinity })),
  };
}
