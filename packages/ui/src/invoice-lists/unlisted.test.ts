/*
 * Checks that a match missing from the list is reported only if it belongs to the day shown.
 */
import { expect, test } from 'vitest';
import { at, dayPage, invoiceLine } from '../../page/made-up-invoices.ts';
import { findUnlisted } from './unlisted.ts';

/** Anu P's sample of 7 November was collected, so the list contains only the others. */
const ANU = { ...invoiceLine(1, { placedAt: at('09:00', '2026-11-07') }), patientInvoiceId: 'Anu P' };
const LINES = [ANU, invoiceLine(2, { placedAt: at('09:00', '2026-06-12') }), invoiceLine(3)] as const;

test.each([
  ['2026-11-07', ['Anu P']],
  ['2026-11-08', []],
])('if the user has chosen %s, an unlisted patient of 7 November counts only for that day', (day, ids) => {
  // For 7 November, Anu P is the only match of that day and isn't listed, so she is returned
  // without any comparison of names. For 8 November, the date already rules her out.
  const found = findUnlisted(
    { typed: 'patient', found: LINES, page: dayPage([], day), isListed: line => line !== ANU },
    { id: 'June', patient: LINES[1].patient },
  );
  expect(found.map(({ patientInvoiceId }) => patientInvoiceId)).toEqual(ids);
});
