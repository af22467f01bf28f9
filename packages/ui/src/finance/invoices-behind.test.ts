/*
 * Checks that matching invoices by id stays fast for a large report and counts correctly.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../page/made-up-lab.ts';
import { invoiceRow } from '../../page/made-up-money.ts';
import { findInvoicesByIds } from './invoices-behind.tsx';

test('the invoices of a whole year are matched by their ids within two seconds', { timeout: 2000 }, () => {
  const invoices = Array.from({ length: 50_000 }, (_, at) => invoiceRow(at));
  const ids = invoices.slice(1).map(({ patientInvoiceId }) => patientInvoiceId);
  // Repeated ids count once. The first invoice wasn't asked for, which leaves 49,999, and the last
  // id has no row.
  const { found, missing } = findInvoicesByIds(invoices, [...ids, ...ids, idOf(50_000)]);
  expect([found.length, missing]).toEqual([49_999, 1]);
});
