import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { Owed, Released, reportState } from './report-status.tsx';

const text = (node: React.ReactElement) =>
  renderToStaticMarkup(node)
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();

const clinic = { clientName: 'Kayal Mother and Child Clinic' };

test.each([
  [{ balanceDuePaise: 35_000 }, /^₹350 still owed .* Take ₹350$/],
  // A clinic that sent the patient does not pay for it.
  [{ ...clinic, balanceDuePaise: 8_000 }, /^₹80 still owed /],
  [{ ...clinic, clientPays: true }, /^Kayal Mother and Child Clinic pays this invoice\.$/],
  [{ tests: [lineTest('HB'), lineTest('TSH')] }, /^Paid · ₹800$/],
  [{ cancelled: true, balanceDuePaise: 35_000 }, /^$/],
])('an invoice with %j', (change, words) => {
  expect(text(<Owed line={invoiceLine(1, change)} onTakePayment={() => {}} />)).toMatch(words);
});

test.each([
  [['released', 'released', 'not-done'], 'Released 2 of 2 tests released : HB, TSH'],
  [['released', 'waiting', 'waiting'], 'Released 1 of 3 tests released : HB TSH and LFT not collected'],
  [['not-done'], 'Released 0 of 0 tests released'],
] as const)('tests at %j', (stages, words) => {
  const tests = stages.map((stage, index) => lineTest(['HB', 'TSH', 'LFT'][index] ?? '', stage));
  expect(text(<Released line={invoiceLine(1, { tests })} />)).toBe(words);
});

test.each([
  [{ cancelled: true, revisedSincePatientInvoiceHandover: true }, 'Cancelled'],
  [{ stage: 'handed-over', revisedSincePatientInvoiceHandover: true }, 'Revised since it was given'],
  [{ stage: 'partly-ready' }, 'Part ready'],
  [{ stage: 'in-the-lab' }, 'Not ready yet'],
] as const)('a report of an invoice with %j is headed "%s"', (change, words) => {
  expect(reportState(invoiceLine(1, change))).toBe(words);
});
