/*
 * Checks the text of the rows in the front desk's three lists: the invoices of a day, the invoices
 * by money due and the reports to hand over. Each row is rendered to static markup and reduced to
 * its visible text, with the pills written as text and colour. The tables then fix which status
 * wins when several apply to the same invoice.
 */
import type { MailboxItem } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { at, invoiceLine, lineTest, listedInvoice } from '../../page/made-up-invoices.ts';
import { deskRow, handoverRow, moneyRow } from './desk-rows.tsx';

const ZONE = 'Asia/Kolkata';
/**
 * Lateness is measured from this time, so a report that was due at 11:35 is 25 minutes late.
 */
const NOON = new Date(at('12:00'));

/** The visible text of an element, without the words for screen readers. Each pill is written as "[text: colour]". */
const shown = (part: ReactNode) =>
  renderToStaticMarkup(part)
    .replaceAll(/<span class="sr-only">[^<]*<\/span>/g, '')
    .replaceAll(/<span data-pill="(\w+)"[^>]*>([^<]*)<\/span>/g, '[$2: $1]')
    .replaceAll(/<[^>]*>/g, '');
/**
 * The order of the expected texts below: patient, amount or payer, number with details, pills.
 */
const lines = ({ title, aside, detail, status }: MailboxItem) => [title, aside, detail, status].map(shown);

/**
 * Only the released test counts as ready. The collected one is still to come, and the last one
 * will never be.
 */
const [hb, tsh, cbc] = [lineTest('HB', 'released'), lineTest('TSH', 'collected'), lineTest('CBC', 'not-done')];
const again = lineTest('URE', 'waiting', { rejectReason: 'Leaked' });

// Where several states apply, the stronger one hides the rest. A rejected sample hides that the
// invoice is late, and a cancelled invoice shows neither its lateness nor the 5 paise due. Money
// due is the exception: its pill stands before the progress, where 1 of 2 tests is released.
test.each([
  ['in the lab with money due', { tests: [hb, tsh], balanceDuePaise: 35_050 }, 'HB TSH', '[Due ₹350.50: soon][1 of 2: info]'],
  [
    'with a rejected sample',
    { tests: [lineTest('TSH', 'waiting', { rejectReason: 'Clotted' })], readyAt: at('11:35') },
    'TSH',
    '[New sample needed: late]',
  ],
  ['late', { tests: [tsh], readyAt: at('11:35') }, 'TSH', '[25m late: late]'],
  [
    'cancelled and late',
    { tests: [tsh], readyAt: at('11:35'), cancelled: true, balanceDuePaise: 5 },
    'TSH',
    '[Cancelled: neutral]',
  ],
])('the list of a day shows the tests and the status of an invoice %s', (_, change, codes, status) => {
  // Each made-up test costs ₹400.
  const price = change.tests.length === 2 ? '₹800' : '₹400';
  expect(lines(deskRow(invoiceLine(7, change), NOON, ZONE))).toEqual(['Patient 7', price, `R1-007 · ${codes}`, status]);
});

test('the list of a day shows an invoice without tests too', () => {
  // Without tests, the separator after the number is left out too.
  expect(lines(deskRow(invoiceLine(7), NOON, ZONE))).toEqual(['Patient 7', '₹0', 'R1-007', '[No lab work: neutral]']);
});

test('the list by money shows what is due, and names an invoice by its number if the patient is unknown', () => {
  // Amounts are in paise: the row shows the total of ₹400, and the pill the ₹100 still due.
  const due = listedInvoice(7, { totalPaise: 40_000, balanceDuePaise: 10_000 });
  expect(lines(moneyRow(due, ZONE))).toEqual(['Patient 7', '₹400', 'R1-007 · 8 Nov 2026, 9:07 am', '[₹100 due: soon]']);
  const old = { ...due, patientName: null, patientInvoice: { ...due.patientInvoice, number: 'OLD-17' } };
  expect(moneyRow(old, ZONE).label).toBe('OLD-17 A patient not on this computer');
});

/**
 * The patient already has all results that are ready. The rows below without `latestResultsGiven`
 * show the opposite case, where the same stage leads to "Part ready" or "Ready".
 */
const PART_GIVEN = { stage: 'partly-handed-over', latestResultsGiven: true } as const;

// The payer's name replaces "Paid" only if the client pays, not whenever a client is named. A
// revised report is marked again although it was handed over.
test.each([
  [{ tests: [hb] }, 'All 1 ready', 'Paid', '[Ready: ok]'],
  [{ tests: [hb, tsh], balanceDuePaise: 35_000 }, '1 of 2 ready · TSH to come', 'Owes ₹350', '[Part ready: soon]'],
  // A test that could not be done leaves nothing to wait for, but it doesn't count as ready.
  [{ tests: [hb, cbc] }, '1 of 2 ready', 'Paid', '[Part ready: soon]'],
  [
    { tests: [hb], stage: 'handed-over', clientName: 'Kayal Clinic', clientPays: true },
    'All 1 ready',
    'Kayal Clinic',
    '[Handed over: neutral]',
  ],
  [{ tests: [hb], clientName: 'Kayal Clinic' }, 'All 1 ready', 'Paid', '[Ready: ok]'],
  [{ tests: [hb], stage: 'handed-over', revisedSincePatientInvoiceHandover: true }, 'All 1 ready', 'Paid', '[Revised: late]'],
  [{ tests: [hb, tsh], cancelled: true }, '1 of 2 ready', 'Paid', '[Cancelled: neutral]'],
  // The other test isn't under way: its sample was rejected.
  [{ tests: [hb, again] }, '1 of 2 ready · URE to come', 'Paid', '[New sample needed: late]'],
  [{ ...PART_GIVEN, tests: [hb, again] }, '1 of 2 ready · URE to come', 'Paid', '[New sample needed: late]'],
  // The patient has got what is ready so far.
  [{ ...PART_GIVEN, tests: [hb, tsh] }, '1 of 2 ready · TSH to come', 'Paid', '[Partly handed over: neutral]'],
  [{ ...PART_GIVEN, tests: [hb, hb] }, 'All 2 ready', 'Paid', '[Handed over: neutral]'],
  // Since the last handover, more has become ready.
  [{ stage: 'partly-handed-over', tests: [hb, hb, tsh] }, '2 of 3 ready · TSH to come', 'Paid', '[Part ready: soon]'],
  [{ stage: 'partly-handed-over', tests: [hb, hb] }, 'All 2 ready', 'Paid', '[Ready: ok]'],
] as const)('the list of reports shows the progress and the payment of %o', ({ tests, ...change }, ready, money, status) => {
  // The table is read-only because of `as const`, so the tests are copied into an ordinary array.
  const line = invoiceLine(7, { ...change, tests: [...tests] });
  expect(lines(handoverRow(line, null))).toEqual(['Patient 7', money, `R1-007 · ${ready}`, status]);
  // The same row with a day, which goes between the number and the progress.
  expect(lines(handoverRow(line, '7 Nov'))[2]).toBe(`R1-007 · 7 Nov · ${ready}`);
});
