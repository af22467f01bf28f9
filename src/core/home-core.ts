import { type LabContext, MyDayQuery, toCollect } from '@orvane/application';
import type { CoreParts } from './core-parts.ts';
import type { LabCore } from './lab-core.ts';
import { queuedMyDay } from './repositories/queued-reads.ts';

export type HomeCore = ReturnType<typeof homeCore>;

/** What greets a person on the first screen. */
export function homeCore({ stores, clock, contexts }: CoreParts, lab: LabCore) {
  const myDay = new MyDayQuery({ queries: queuedMyDay(stores.myDay, stores.queued), clock, timeZone: contexts.timeZone });
  return {
    /** The person's own figures for today, as far as their permissions go. */
    myDay: myDay.run.bind(myDay),
    /** Today's invoices and the unfinished ones of earlier days that still have a balance due. */
    async toCollect(ctx: LabContext) {
      const [today, earlier] = await Promise.all([lab.workInvoiceList(ctx, null), lab.openWorkInvoices(ctx)]);
      return toCollect([...today.lines, ...earlier]);
    },
  };
}
