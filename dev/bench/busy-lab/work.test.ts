// Checks that the measured data is the same as the application itself would write.
import { expect, test } from 'vitest';
import { openTestStore } from '../../../src/core/db/testing.ts';
import { saveCatalog, saveInvoicingSetup, saveReportSetup } from '../../../src/core/repositories/snapshots.ts';
import { LIST_READING_CONTEXT, TODAY } from './index.ts';
import { makePlaceInvoice } from './placing.ts';
import { catalog, invoicingSetup, reportSetup } from './setup.ts';
import { addDayOfWork, DAYS, dayOf, patientOf } from './work.ts';

test('the busy lab holds its days as the application would write and read them', async () => {
  const { db, labLists, tx, close } = openTestStore();
  saveCatalog(db, catalog);
  saveInvoicingSetup(db, invoicingSetup);
  saveReportSetup(db, reportSetup);
  db.transaction(() => {
    // The first day has only finished or cancelled visits, and the last day only unfinished or
    // cancelled ones, so two days are enough to check both kinds.
    for (const day of [0, DAYS - 1]) addDayOfWork(tx, day);
    for (let n = 0; n < 2000; n++) tx.patients.save(patientOf(n));
  })();

  const stages = (labBusinessDay: string) => {
    const lines = Map.groupBy(labLists.page({ labBusinessDay, ...LIST_READING_CONTEXT }), line => line.stage);
    return Object.fromEntries([...lines].map(([stage, { length }]) => [stage, length]));
  };
  // Visits 3 and 253 are the cancelled ones, because their numbers leave 3 when divided by 250.
  expect(stages(dayOf(0))).toEqual({ 'handed-over': 398, cancelled: 2 });
  // Of 400 visits, every fourth has no samples yet, which makes 100. One of the other 300, visit
  // 199,753, is cancelled.
  expect(stages(TODAY)).toEqual({ 'in-the-lab': 299, 'awaiting-collection': 100, cancelled: 1 });
  // Half-paid visits leave 1 when divided by 150: three on each of the two days.
  expect(tx.patientInvoices.list({ dueOnly: true, limit: 500 })).toHaveLength(6);

  // Compares the type of each column, not its value, since ids and times differ. Null is told
  // apart because `typeof null` would be "object".
  const kindsOfLast = () =>
    ['patient_invoice', 'patient_invoice_item', 'patient_invoice_event', 'patient_order', 'lab_test'].map(table => {
      const row = db.prepare<[], Record<string, unknown>>(`SELECT * FROM ${table} ORDER BY rowid DESC LIMIT 1`).get();
      return Object.entries(row ?? {}).map(([column, value]) => `${table}.${column}: ${value === null ? null : typeof value}`);
    });
  const made = kindsOfLast();
  await makePlaceInvoice(db)();
  expect(made).toEqual(kindsOfLast());
  close();
});
