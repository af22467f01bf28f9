/*
 * Selects log entries by whole invoices, so the entries of one invoice are either all sent or all
 * left out. `workingData` gets the cutoff, and `isKept` gathers the state of each invoice for
 * `groupKept` to decide on. Entries that belong to no invoice are always sent, and without a
 * cutoff the whole log is.
 */
import { stateOf, testChains } from '@orvane/application';
import type { SyncedEntry } from '@orvane/contracts';
import { groupKept, holdingCutoff, labTestOpen } from '@orvane/domain';
import { recordsOf } from './books/lab-books.ts';
import type { InvoiceRecords } from './books/records.ts';
import type { Lab } from './lab.ts';

/**
 * Returns the log entries that a new computer receives. Leaves out the old finished invoices that the lab's other computers have
 * removed.
 */
export function workingData(lab: Lab): SyncedEntry[] {
  const cutoff = holdingCutoff(lab.now(), lab.setup.settings.keepMonths);
  if (cutoff === null) return lab.log.all();
  const leftOut = new Set<SyncedEntry>();
  for (const invoice of recordsOf(lab).invoices.values()) {
    const entries = lab.log.group(invoice.placed.id);
    if (!isKept(invoice, entries, cutoff)) for (const entry of entries) leftOut.add(entry);
  }
  return lab.log.all().filter(entry => !leftOut.has(entry));
}

function isKept({ placed, money, tests }: InvoiceRecords, entries: readonly SyncedEntry[], cutoff: string): boolean {
  const latestAt = new Date(Math.max(...entries.map(({ occurredAt }) => Date.parse(occurredAt)))).toISOString();
  const openTest = tests.some(({ log, choices }) => labTestOpen(testChains(log, choices)));
  const flagged = entries.filter(({ type }) => type === 'FlagRaised').length;
  // Counts settled flags by id, so settling one flag twice can't hide another: two flags raised
  // and one settled twice gives 2 > 1, still open.
  const settled = new Set(entries.filter(({ type }) => type === 'FlagSettled').map(({ aggregateId }) => aggregateId)).size;
  return groupKept({ ...stateOf(placed, money), latestAt, openTest, openFlag: flagged > settled }, cutoff);
}
