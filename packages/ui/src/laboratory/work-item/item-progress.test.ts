/*
 * Checks what the front desk reads about an invoice: the state of a billed item, the summary of
 * the work and when the report is ready. The cases use a fixed current time and time zone, so the
 * results don't depend on the clock of the computer that runs them.
 */
import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import type { LabTestStage } from '@orvane/domain';
import { expect, test } from 'vitest';
import { at, invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { itemProgress, reportDueText, summarizeInvoiceWork } from './item-progress.ts';

const source = { id: 'metro', name: 'Metro Labs', kind: 'outlab' } as const;
const away = (stage: LabTestStage) => lineTest('VITD', stage, { source });
/**
 * Numbers the codes T0, T1 and so on, so that the tests of one case differ.
 */
const inLab = (...stages: LabTestStage[]) => stages.map((stage, index) => lineTest(`T${index}`, stage));

// The cases also fix the order of the checks. A rejected sample wins over the count of released
// tests, and an outlab is named only after the sample is collected. A test that wasn't done still
// counts in the total, which gives "2 of 3 released".
test.each<[string, LineTest[], string, string]>([
  ['no test', [], '—', 'neutral'],
  ['one away', [away('collected')], 'At outlab: Metro Labs', 'neutral'],
  ['one that an outlab will get', [away('waiting')], 'Not collected', 'late'],
  ['one at the bench', inLab('in-progress'), 'In the lab', 'neutral'],
  ['three waiting', inLab('waiting', 'waiting', 'waiting'), 'Not collected', 'late'],
  ['one of three released', inLab('released', 'submitted', 'waiting'), '1 of 3 released', 'late'],
  ['stages before release', inLab('collected', 'submitted', 'waiting'), '0 of 3 released', 'neutral'],
  [
    'a rejected sample',
    [lineTest('HB', 'released'), lineTest('TSH', 'waiting', { rejectReason: 'Clotted' })],
    'New sample needed',
    'late',
  ],
  ['one not done', inLab('released', 'not-done', 'released'), '2 of 3 released', 'late'],
])('the front desk sees the right state for a billed item with %s', (_, tests, text, tone) => {
  expect(itemProgress(tests)).toEqual({ text, tone });
});

test('the summary of an invoice counts a package as one test, and tests on the same material as one sample', () => {
  // The two material names differ only in the spaces around them, and must still count as one
  // sample.
  const urine = lineTest('URINE', 'waiting', { sampleType: 'Urine' });
  const again = lineTest('UPREG', 'waiting', { sampleType: ' Urine ' });
  const line = invoiceLine(1, { tests: [urine, again, away('collected'), lineTest('HB', 'not-done')] });
  // Dropping one item while keeping all four tests imitates a package that holds two of them. The
  // first number must therefore come from the three items, and the others from the tests.
  const [, ...items] = line.items;
  expect(summarizeInvoiceWork({ ...line, items })).toBe('3 tests · 0 released · 1 at an outlab · 1 sample not collected');
  // Parts that would be zero are left out, except the number released.
  expect(summarizeInvoiceWork(invoiceLine(2, { tests: [lineTest('HB', 'released')] }))).toBe('1 test · 1 released');
});

const due = { readyAt: at('18:00') };

// The current time is 12:00 in each case, so 11:00 has passed and 18:00 hasn't. A revised time
// replaces the first one, and a test not done doesn't keep the report pending.
test.each<[string, Partial<WorkInvoiceLine>, string | null]>([
  ['in the lab', { ...due, tests: inLab('released', 'collected') }, 'Report ready by today, 6:00 pm'],
  ['begun late', { ...due, revisedReadyAt: at('10:00', '2026-11-09') }, 'Report ready by Mon, 9 Nov, 10:00 am'],
  ['past its time', { readyAt: at('11:00') }, 'Report was due today, 11:00 am'],
  ['without a turnaround target', { readyAt: null }, null],
  ['released but for a test not done', { ...due, tests: inLab('released', 'not-done') }, null],
  ['partly given, with a test still in the lab', { ...due, stage: 'partly-handed-over' }, 'Report ready by today, 6:00 pm'],
  ['cancelled', { ...due, cancelled: true }, null],
  [
    'that needs a new sample',
    { ...due, tests: [...inLab('collected'), lineTest('URE', 'waiting', { rejectReason: 'Leaked' })] },
    null,
  ],
])('the front desk sees when the report is ready for an invoice %s', (_, change, words) => {
  // The change is spread last, so a case can replace the default tests.
  const line = invoiceLine(1, { tests: inLab('collected'), ...change });
  expect(reportDueText(line, new Date(at('12:00')), 'Asia/Kolkata')).toBe(words);
});
