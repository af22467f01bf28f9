/*
 * Checks how the lab's list works out lateness, orders and groups invoices, and counts what its
 * filters would leave. The cases pass made-up invoices and a fixed clock to the functions of
 * `lab-board.ts` and compare the results. Claims and departments come from a `workIndex` built
 * from worklist rows, which is matched to the invoices by id.
 */
import { expect, test } from 'vitest';
import { at, invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { worklistTest } from '../../../page/made-up-worklist.ts';
import { benchStatus, compareIn, labCounts, labGroups, lateMinutesOf, samplesToCollect, workIndex } from './lab-board.ts';

/**
 * `minutesLeft` is negative once a test is over its target, and `lateMinutesOf` turns the sign
 * back.
 */
const over = (minutes: number) => ({ slo: { status: 'breached', minutesLeft: -minutes } as const });
const inTheLab = lineTest('TSH', 'collected');
const numbers = (lines: { dayNumber: string }[]) => lines.map(({ dayNumber }) => dayNumber);

// Minutes past the due time are rounded down and minutes past a test's target are rounded up, both
// to at least 1: 59.9 gives 59, but 30.5 gives 31. A passed due time takes precedence, so the last
// case gives 60, not 5.
test.each([
  ['at its due time', { readyAt: '12:00', tests: [inTheLab] }, '12:00:00', null],
  ['a second after it', { readyAt: '12:00', tests: [inTheLab] }, '12:00:01', 1],
  ['almost an hour after it', { readyAt: '12:00', tests: [inTheLab] }, '12:59:54', 59],
  ['with a test just over its own time', { tests: [lineTest('TSH', 'collected', over(0.2)), inTheLab] }, '12:00:00', 1],
  [
    'by its latest test',
    { tests: [lineTest('TSH', 'collected', over(30.5)), lineTest('HB', 'submitted', over(3))] },
    '12:00:00',
    31,
  ],
  ['with only released tests over time', { tests: [lineTest('HB', 'released', over(90)), inTheLab] }, '12:00:00', null],
  [
    'partly handed over, with an open test over time',
    { readyAt: '11:00', stage: 'partly-handed-over', tests: [lineTest('TSH', 'submitted', over(5))] },
    '12:00:00',
    60,
  ],
] as const)(
  'an invoice %s',
  (_, { readyAt, tests, ...change }: { readyAt?: string; tests: readonly (typeof inTheLab)[] }, time, late) => {
    const line = invoiceLine(1, { ...change, readyAt: readyAt ? at(readyAt) : null, tests: [...tests] });
    expect(lateMinutesOf(line, new Date(`2026-11-08T${time}+05:30`))).toBe(late);
  },
);

test('emergencies come first, then the earliest due, most urgent and earliest billed; forgotten ones don’t hide them', () => {
  // This is the same moment as 12:30 UTC, so invoices 2, 3 and 4 tie on the due time. Priority
  // then puts 3 first, and the earlier billing time puts 4 before 2.
  const readyAt = '2026-11-08T18:00:00+05:30';
  // Due seven days and one minute before the clock below, so just old enough to count as
  // forgotten.
  const longAgo = { readyAt: at('12:00', '2026-11-01'), placedAt: at('08:00', '2026-11-01') };
  const lines = [
    invoiceLine(1),
    invoiceLine(2, { readyAt }),
    invoiceLine(3, { readyAt: '2026-11-08T12:30:00Z', priority: 'urgent' }),
    invoiceLine(4, { readyAt, placedAt: at('08:00') }),
    invoiceLine(5, { readyAt: at('20:00'), priority: 'stat' }),
    invoiceLine(6, { ...longAgo, priority: 'stat', tests: [inTheLab] }),
    invoiceLine(7, { ...longAgo, priority: 'stat', tests: [inTheLab, lineTest('PPBS')] }),
  ];
  const context = { now: new Date(at('12:01')), me: '', index: workIndex([]), groupOf: benchStatus };
  const sorted = lines.sort(compareIn(lines, context));
  // Invoice 6 loses its emergency place but keeps its old due time, so it leads the middle group.
  // Invoice 7 goes last, because `benchStatus` lists it in the lab although a sample is missing.
  expect(numbers(sorted)).toEqual(['R1-005', 'R1-006', 'R1-003', 'R1-004', 'R1-002', 'R1-001', 'R1-007']);
});

test('samples are grouped by type, ignoring letter case and spaces around it', () => {
  const ofType = (sampleType: string) => lineTest(sampleType, 'waiting', { sampleType });
  // The first test gives the group its name, and the test that is already collected is left out.
  const samples = samplesToCollect([ofType('Urine '), ofType(''), ofType(' urine'), lineTest('HB', 'collected')]);
  expect(samples.map(([name, tests]) => [name, tests.length])).toEqual([
    ['Urine', 2],
    ['Sample type not set', 1],
  ]);
});

test('each filter leaves as many invoices as it counted', () => {
  const asha = { staffId: 'asha', name: 'Asha' };
  const index = workIndex([
    worklistTest(1, 'Biochemistry', { departmentOrder: 2, claimedBy: asha }),
    worklistTest(1, 'Haematology', { departmentOrder: 1, claimedBy: asha }),
    worklistTest(2, 'Biochemistry', { departmentOrder: 2 }),
  ]);
  expect([index.claims.get(invoiceLine(1).patientInvoiceId), index.departmentList.map(({ name }) => name)]).toEqual([
    [asha],
    ['Haematology', 'Biochemistry'],
  ]);

  const context = { now: new Date(at('12:00')), me: 'asha', index, groupOf: benchStatus };
  // Invoice 1 is an hour late and claimed by the user, 2 has a result to approve, 3 has no
  // worklist row and so no department, and 4 is dropped as cancelled.
  const lines = [
    invoiceLine(1, { tests: [inTheLab], readyAt: at('11:00') }),
    invoiceLine(2, { tests: [lineTest('HB', 'released'), lineTest('TSH', 'submitted')] }),
    invoiceLine(3, { tests: [lineTest('HB')] }),
    invoiceLine(4, { tests: [inTheLab], cancelled: true }),
  ];
  const [haematology = null, biochemistry = null] = index.departmentList;
  const everything = { status: null, show: null, department: null };
  const shown = (filter: Partial<Parameters<typeof labGroups>[1]>) =>
    labGroups(lines, { ...everything, ...filter }, context).map(({ status, lines }) => [status, ...numbers(lines)]);
  expect(shown({})).toEqual([
    ['waiting', 'R1-003'],
    ['in-the-lab', 'R1-001', 'R1-002'],
  ]);
  expect(shown({ department: haematology })).toEqual([['in-the-lab', 'R1-001']]);
  // Counts for a filter replace that filter's own choice and keep the others. So Haematology still
  // counts invoice 1 while Biochemistry is chosen.
  expect(labCounts(lines, { status: 'in-the-lab', show: null, department: biochemistry }, context)).toEqual({
    all: 2,
    status: { waiting: 0, 'in-the-lab': 2, ready: 0, 'handed-over': 0 },
    show: { late: 1, approval: 1, mine: 1 },
    department: new Map([
      ['haematology', 1],
      ['biochemistry', 2],
    ]),
  });
  // "Mine" leaves invoice 1, which is in the lab. The `show` counts keep the status "waiting",
  // where invoice 3 matches none of them.
  expect(labCounts(lines, { status: 'waiting', show: 'mine', department: null }, context)).toMatchObject({
    status: { waiting: 0, 'in-the-lab': 1 },
    show: { late: 0, approval: 0, mine: 0 },
  });
});

test('an invoice with results to enter and a missing sample is listed in the lab and under “To collect”', () => {
  const context = { now: new Date(at('12:00')), me: 'asha', index: workIndex([]), groupOf: benchStatus };
  // Only invoice 1 has both a result to enter and a missing sample. In 2 and 4 the other test is
  // already released or submitted, so they stay in "waiting".
  const lines = [
    invoiceLine(1, { tests: [lineTest('FBS', 'collected'), lineTest('PPBS')] }),
    invoiceLine(2, { tests: [lineTest('FBS', 'released'), lineTest('PPBS')] }),
    invoiceLine(3, { tests: [inTheLab] }),
    invoiceLine(4, { tests: [lineTest('FBS', 'submitted'), lineTest('PPBS')] }),
  ];
  const shown = (status: 'waiting' | 'in-the-lab' | null) =>
    labGroups(lines, { status, show: null, department: null }, context).map(({ status, lines }) => [status, ...numbers(lines)]);
  expect(shown(null)).toEqual([
    ['waiting', 'R1-002', 'R1-004'],
    ['in-the-lab', 'R1-001', 'R1-003'],
  ]);
  expect([shown('waiting'), shown('in-the-lab')]).toEqual([
    [['waiting', 'R1-001', 'R1-002', 'R1-004']],
    [['in-the-lab', 'R1-001', 'R1-003']],
  ]);
  const { all, status } = labCounts(lines, { status: null, show: null, department: null }, context);
  // Invoice 1 counts for two statuses, so 3 + 2 is more than the total of 4.
  expect({ all, ...status }).toEqual({ all: 4, waiting: 3, 'in-the-lab': 2, ready: 0, 'handed-over': 0 });
});
