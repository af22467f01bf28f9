/*
 * Checks the texts of the report's side column and the functions that choose them, by rendering to
 * static markup without a browser. Each case starts from a made-up invoice and overrides just the
 * fields it is about. Amounts on the invoice are in paise, while the refunds in the cases are in
 * rupees.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { refund } from '../../../page/made-up-invoice-view.ts';
import { invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import {
  NotDoneButBilled,
  Owed,
  omitRevisionsBeforeFirstReport,
  outdatedCopies,
  ReleasedTestsSummary,
  reportState,
} from './report-status.tsx';

/**
 * Tags become spaces so that the words of neighbouring elements don't run together. This also puts
 * a space before the colon in 'released : HB'.
 */
const text = (node: React.ReactElement) =>
  renderToStaticMarkup(node)
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();

const clinic = { clientName: 'Kayal Mother and Child Clinic' };

test.each([
  [{ balanceDuePaise: 35_000 }, /^₹350 still owed .* Take ₹350$/],
  // This clinic sent the patient, but the patient pays the invoice.
  [{ ...clinic, balanceDuePaise: 8_000 }, /^₹80 still owed /],
  [{ ...clinic, clientPays: true }, /^Kayal Mother and Child Clinic pays this invoice\.$/],
  // Two tests of ₹400, with a discount of 10%.
  [{ tests: [lineTest('HB'), lineTest('TSH')], totalPaise: 72_000 }, /^Paid · ₹720$/],
  [{ cancelled: true, balanceDuePaise: 35_000 }, /^$/],
])('an invoice with %j shows whether the patient still owes money', (change, words) => {
  expect(text(<Owed line={invoiceLine(1, change)} onTakePayment={() => {}} />)).toMatch(words);
});

// Tests that couldn't be done count on neither side: two released and one not done give "2 of 2",
// and a single one not done gives "0 of 0".
test.each([
  [['released', 'released', 'not-done'], 'Released 2 of 2 tests released : HB, TSH'],
  [['released', 'waiting', 'waiting'], 'Released 1 of 3 tests released : HB TSH and LFT not collected'],
  [['not-done'], 'Released 0 of 0 tests released'],
] as const)('for tests at the stages %j the report says what is released and what is missing', (stages, words) => {
  const tests = stages.map((stage, index) => lineTest(['HB', 'TSH', 'LFT'][index] ?? '', stage));
  expect(text(<ReleasedTestsSummary line={invoiceLine(1, { tests })} />)).toBe(words);
});

// URE costs ₹130 and STOOL ₹200. Refunds of 200 and 130 each match one price and clear both. 330
// matches neither price, so it clears everything that is left.
test.each([
  [{}, [], 'URE, STOOL'],
  // Only URE was refunded, so STOOL is still named.
  [{}, [130], 'STOOL'],
  [{}, [200, 130], ''],
  [{}, [330], ''],
  // A refund that equals no test's price, for example because the invoice had a discount, may be for both tests.
  [{}, [250], ''],
  // The payments aren't loaded yet.
  [{}, undefined, ''],
  [{ cancelled: true }, [], ''],
  [{ clientPays: true }, [], ''],
  [{ totalPaise: 0 }, [], ''],
])('for an invoice with %j and refunds of %j, the tests that were not done but billed are "%s"', (change, refunds, codes) => {
  const line = invoiceLine(1, {
    tests: [lineTest('HB', 'released'), lineTest('URE', 'not-done'), lineTest('STOOL', 'not-done')],
  });
  // The prices differ so that a refund can match only one item. HB is released, so it is not named
  // whatever it costs.
  const items = line.items.map((item, index) => ({ ...item, pricePaise: [40_000, 13_000, 20_000][index] ?? 0 }));
  const records = refunds?.map((rupees, index) => refund(index, rupees, 'Not done'));
  // `change` comes last so that a case can override the line, for example with a total of 0.
  const shown = text(<NotDoneButBilled line={{ ...line, items, ...change }} records={records} />);
  expect(shown).toBe(codes && `Not done, but billed: ${codes}`);
});

// The order of the checks matters: cancelled wins over revised, and revised wins over the stage.
// The two 'partly-handed-over' cases differ only in `latestResultsGiven`.
test.each([
  [{ cancelled: true, revisedSincePatientInvoiceHandover: true }, 'Cancelled'],
  [{ stage: 'handed-over', revisedSincePatientInvoiceHandover: true }, 'Revised since it was given'],
  [{ stage: 'partly-ready' }, 'Part ready'],
  [{ stage: 'partly-handed-over', tests: [lineTest('HB', 'released')] }, 'Partly handed over'],
  [{ stage: 'partly-handed-over', tests: [lineTest('HB', 'released')], latestResultsGiven: true }, 'Handed over'],
  [{ stage: 'in-the-lab' }, 'Not ready yet'],
] satisfies [Partial<WorkInvoiceLine>, string][])('a report of an invoice with %j is headed "%s"', (change, words) => {
  expect(reportState(invoiceLine(1, change))).toBe(words);
});

test('revisions made before the first report was given are not listed as later ones', () => {
  const revisions = [{ at: '2026-11-08T06:00:00.000Z' }, { at: '2026-11-08T04:00:00.000Z' }];
  // In UTC the reports were given at 06:30 and 05:30, and the invoice at 03:30. The first report
  // decides, so the revision at 06:00 stays and the one at 04:00 goes. Counting the invoice as a
  // report would keep both.
  const given = [
    { document: 'patient-invoice-report', occurredAt: '2026-11-08T12:00:00+05:30' },
    { document: 'patient-invoice-report', occurredAt: '2026-11-08T11:00:00+05:30' },
    { document: 'patient-invoice', occurredAt: '2026-11-08T09:00:00+05:30' },
  ] as const;
  expect(omitRevisionsBeforeFirstReport(revisions, given)).toEqual([revisions[0]]);
  // Without hand-overs the earliest time is Infinity, which isn't finite, so no revision is left
  // out.
  expect(omitRevisionsBeforeFirstReport(revisions, undefined)).toEqual(revisions);
});

test.each([
  ['2026-11-08T15:13:00.000Z', '8:43 pm'],
  ['2026-11-07T15:13:00.000Z', '7 Nov, 8:43 pm'],
])('a revision at %s makes the copies printed before %s out of date', (revisedAt, time) => {
  // This is 9:30 pm on 8 November in Kolkata. A revision on the same day shows only its time, and
  // one from the day before also shows its date.
  const now = new Date('2026-11-08T16:00:00.000Z');
  expect(outdatedCopies(revisedAt, now, 'Asia/Kolkata')).toBe(`Any copy printed before ${time} shows the old values.`);
});
