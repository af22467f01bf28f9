/*
 * Checks the helpers for invoice lines and earlier invoices with made-up data. The function quoted
 * turns codes into lines, a draft and a price quote, so the expected times and samples cover that
 * whole path. The last test needs no quote and passes its own invoices.
 */
import { expect, test } from 'vitest';
import { COUNTER_SETUP, earlierInvoice, quote, SOLD } from '../../../page/made-up-counter.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { draftOf, newForm } from './counter-form.ts';
import { addLine, type CounterLine, lineDetails, lineKey, samplesText } from './counter-lines.ts';
import { findLastVisit, findUnpaidInvoices } from './earlier-invoices.ts';

function quoted(...codes: string[]) {
  // The lines come in the order of SOLD, not of the arguments. A code shared by a test and a
  // package adds both.
  const lines = SOLD.filter(({ shortCode }) => codes.includes(shortCode)).reduce<readonly CounterLine[]>(addLine, []);
  const built = draftOf({ ...newForm(null), lines }, COUNTER_SETUP);
  if (built.problem !== null) throw new Error(built.problem);
  return quote(built.draft);
}

test('each test is ready as much earlier than the whole report as its turnaround time is shorter', () => {
  const ready = [...lineDetails(quoted('TSH', 'FBS', 'LIPID', 'URE')).values()].map(({ readyAt }) => readyAt?.slice(11, 16));
  // The slowest item, at 11:30, sets the time of the whole report. TSH takes an hour less, so it
  // is ready at 10:30.
  expect(ready).toEqual(['10:30', '09:30', '11:30', undefined]);
  expect([...lineDetails(quoted('URE')).values()]).toEqual([{ sampleTypes: ['Urine'], includedIn: null, readyAt: null }]);
});

test('a package and a test with the same code can be on one invoice, and share their samples', () => {
  const both = quoted('CBC');
  expect(both.items.map(lineKey)).toEqual([`test:${idOf(301)}`, `package:${idOf(307)}`]);
  expect(samplesText(both)).toBe('1 × Whole blood (EDTA), 1 × Serum');
  // The two spellings count as one type, and the first one is shown.
  const items = both.items.map(item => ({ ...item, sampleTypes: item.kind === 'test' ? ['serum'] : ['Serum'] }));
  expect(samplesText({ items })).toBe('1 × serum');
});

test('the last visit and the debts leave out cancelled invoices and those of other patients', () => {
  const found = [
    earlierInvoice(1, { day: '2026-10-03', duePaise: 100 }),
    earlierInvoice(2, { day: '2026-10-02', duePaise: 200 }),
    earlierInvoice(3, { day: '2026-10-04' }),
    earlierInvoice(4, { day: '2026-10-05', duePaise: 400, cancelled: true }),
    earlierInvoice(5, { day: '2026-10-06', duePaise: 800, patientId: idOf(9) }),
  ];
  // Invoices 2 and 1 owe 200 + 100 = 300 paise, listed from the oldest, while the last visit is
  // invoice 3.
  const { invoices, paise } = findUnpaidInvoices(idOf(501), found);
  expect([findLastVisit(idOf(501), found)?.id, invoices.map(({ id }) => id), paise]).toEqual([
    idOf(603),
    [idOf(602), idOf(601)],
    300,
  ]);
  expect(findLastVisit(idOf(501), [])).toBe(null);
});
