import { DEFAULT_TIME_ZONE } from '@orvane/contracts';
import { calendarDate, DAY_MS } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { directoryTimeZone, readSavedLabSettings } from './directory.ts';
import { ABOVE_UNSENT, HAS_CODE, OF_OTHER_COMPUTER } from './patient-invoice-counter.ts';
import { readLocalInvoicingSetup, saveInvoicingSetup } from './snapshots.ts';
import { prepareOnce } from './sql.ts';

/** Stores the invoicing setup from the lab's server. It may contain a new invoice code for this computer. */
export function receiveInvoicingSetup(db: Database, snapshot: { revision: number }, now: Date): void {
  const readCode = () => readLocalInvoicingSetup(db)?.invoiceCode ?? null;
  const before = readCode();
  saveInvoicingSetup(db, snapshot);
  const code = readCode();
  if (code !== null && code !== before) skipNumbersOfOthers(db, { before, code, now });
}

/**
 * Another computer may have had this invoice code until now. That computer may have unsent invoices, or may not know yet that it
 * has lost the code. So the numbers on this computer start much higher today, usually at 501. If invoices of that computer are
 * known, this goes on for as many days as it can work without the server.
 */
function skipNumbersOfOthers(db: Database, { before, code, now }: { before: string | null; code: string; now: Date }): void {
  const found = prepareOnce<[{ code: string }], { last: number | null }>(
    db,
    `SELECT max(${ABOVE_UNSENT}) AS last FROM patient_invoice WHERE ${HAS_CODE} AND ${OF_OTHER_COMPUTER}`,
  ).get({ code });
  const isUsedByOther = typeof found?.last === 'number';
  // A computer without a code usually gets one that nobody has used. Then its numbers start at 1.
  if (!isUsedByOther && before === null) return;
  const days = isUsedByOther ? (readSavedLabSettings(db)?.offlineDays ?? 0) : 0;
  const skip = prepareOnce<[{ code: string; labBusinessDay: string; last: number }]>(
    db,
    `INSERT INTO patient_invoice_counter (code, lab_business_day, last) VALUES (:code, :labBusinessDay, :last)
     ON CONFLICT (code, lab_business_day) DO UPDATE SET last = max(last, excluded.last)`,
  );
  const timeZone = directoryTimeZone(db) ?? DEFAULT_TIME_ZONE;
  for (let day = 0; day <= days; day++) {
    const labBusinessDay = calendarDate(new Date(now.getTime() + day * DAY_MS), timeZone);
    skip.run({ code, labBusinessDay, last: found?.last ?? 500 });
  }
}
