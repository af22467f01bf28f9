/*
 * Turns the books' expense entries into report lines by replacing the ids and codes of staff,
 * vendors and payment modes with names.
 */
import type { DayRangeQuery, PaidOut } from '@orvane/contracts';
import { namesById } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { isDayInRange } from './days.ts';

/** Lists the lab's expenses on these days, sorted by day and time. Voided ones are left out. */
export function paidOut(books: Books, days: DayRangeQuery): PaidOut {
  const { staffNames, invoicing } = books.setup;
  const vendors = namesById(invoicing.vendors);
  const modes = new Map(invoicing.paymentModes.map(({ code, name }) => [code, name]));
  // The staff member is read from the stored records and matched to the book entry by id.
  const enteredBy = new Map(books.records.entries.map(({ id, staffId }) => [id, staffNames.get(staffId) ?? '']));
  // `filter` returns a new array, so sorting it leaves `books.entries` in its order. An unknown
  // mode shows its code and an unknown vendor an empty name, while an expense without a vendor
  // keeps its empty `vendorId`.
  const lines = books.entries
    .filter(entry => entry.kind === 'expense' && !entry.void && isDayInRange(entry.labBusinessDay, days))
    .sort((a, b) => a.labBusinessDay.localeCompare(b.labBusinessDay) || Date.parse(a.recordedAt) - Date.parse(b.recordedAt))
    .map(({ id, labBusinessDay, recordedAt, payee, note, categoryName, vendorId, modeCode, drawer, amountPaise }) => ({
      id,
      day: labBusinessDay,
      recordedAt,
      payee,
      note,
      categoryName,
      vendorName: vendorId && (vendors.get(vendorId) ?? ''),
      modeCode,
      modeName: modes.get(modeCode) ?? modeCode,
      drawer,
      amountPaise,
      enteredBy: enteredBy.get(id) ?? '',
    }));
  return { from: days.from, to: days.to, lines };
}
