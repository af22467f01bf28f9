/*
 * Checks `inView` and `createSearchMatcher` against made-up invoices. A table of invoice states is
 * compared with the full list of views that should hold them, and one invoice is searched for with
 * texts that must find it and texts that must not.
 */
import { expect, test } from 'vitest';
import { invoiceLine, lineTest } from '../../page/made-up-invoices.ts';
import { createSearchMatcher, inView, VIEWS } from './handover-views.ts';

const tests = [lineTest('HB', 'released'), lineTest('TSH')];

test.each([
  ['without a released test', { tests: [lineTest('TSH', 'submitted')], balanceDuePaise: 5 }, []],
  ['cancelled', { tests, cancelled: true }, []],
  ['ready in part, with money owed', { tests, balanceDuePaise: 5 }, ['to-hand-over', 'owing']],
  [
    'given in part and revised since',
    { tests, stage: 'partly-handed-over', revisedSincePatientInvoiceHandover: true },
    ['to-hand-over', 'revised'],
  ],
  ['handed over', { tests, stage: 'handed-over', balanceDuePaise: 5 }, ['handed-over']],
  ['handed over and revised since', { tests, stage: 'handed-over', revisedSincePatientInvoiceHandover: true }, ['revised']],
] as const)('finds the right views for an invoice %s', (_, { tests, ...change }, views) => {
  // Filtering VIEWS keeps its order, so the expected views must be written in that order too.
  expect(VIEWS.filter(view => inView(invoiceLine(1, { ...change, tests: [...tests] }), view))).toEqual(views);
});

test('reports are found by number, name or phone, even if these are typed in another format', () => {
  const line = invoiceLine(7);
  const found = ['r1-007', 'r1-7', 'PATIENT', 'Mr Patient', '98470 1', '984701', '+91 98470-1', '\u206898470 1\u2069', ''];
  const missed = ['98470 2', '- -', '+91'];
  // Comparing the whole filtered list catches both a text that should match but doesn't and one
  // that matches wrongly.
  expect([...found, ...missed].filter(search => createSearchMatcher(search)(line))).toEqual(found);
});
