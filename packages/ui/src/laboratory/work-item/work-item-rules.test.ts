/*
 * Checks the pure rules behind the work on an invoice, without a browser. One shared list of tests
 * covers the stages, and its entries go through the wording, the choice of steps and the
 * permissions in turn. Expected ids such as "FBS collected" join the code and the stage of a
 * made-up test, so changing a stage in the list also changes the ids below.
 */
import { expect, test } from 'vitest';
import { invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { shortAgeSex } from './invoice-card.tsx';
import { benchSteps, benchTestActions } from './lab-view.tsx';
import { canGiveReport } from './print-or-send-report-step.tsx';
import { groupTestCodesByProgress, pendingText } from './where-tests-are.ts';
import { powersOf } from './work-item-powers.ts';
import { chooseOpeningStep, enterStep } from './work-item-steps.ts';

const atOutlab = { source: { id: 'metro', name: 'Metro', kind: 'outlab' } } as const;

/**
 * The order matters: groups come out in the order in which their words first appear. LFT is split,
 * which keeps it out of result entry although its stage is in progress.
 */
const tests = [
  lineTest('CBC'),
  lineTest('HB'),
  lineTest('TSH', 'collected', atOutlab),
  lineTest('FBS', 'collected'),
  lineTest('LFT', 'in-progress', { split: true }),
  lineTest('VITD', 'submitted', atOutlab),
  lineTest('B12', 'released', atOutlab),
  lineTest('URIC', 'not-done'),
];

test('the bench and the report view say where each test is', () => {
  // An outside lab's name replaces the stage except for waiting and released tests, so VITD joins
  // TSH although it is submitted.
  expect(groupTestCodesByProgress({ tests }).map(({ codes, words }) => `${codes.join(', ')} ${words}`)).toEqual([
    'CBC, HB to collect',
    'TSH, VITD at Metro',
    'FBS, LFT in the lab',
    'B12 released',
  ]);
  // Here the submitted stage is checked before the outside lab, so VITD gets its own group. B12 is
  // released and URIC not done, so both are left out.
  expect(pendingText({ tests })).toBe(
    'CBC and HB not collected · TSH at Metro · FBS and LFT in the lab · VITD waiting for approval',
  );
  const rejected = lineTest('CREAT', 'waiting', { rejectReason: 'Clotted' });
  expect(pendingText({ tests: [rejected, lineTest('HB')] })).toBe('CREAT waiting for a new sample · HB not collected');
});

test('result entry opens with every test that waits for values, and with the selected test', () => {
  const ids = ['TSH collected', 'FBS collected'];
  expect(enterStep({ tests })).toEqual({ kind: 'enter', labTestIds: ids });
  expect(enterStep({ tests }, 'FBS collected')).toEqual({
    kind: 'enter',
    labTestIds: ids,
    startAt: 'FBS collected',
  });
  // VITD has its values already, so it is added after the waiting tests instead of replacing them.
  expect(enterStep({ tests }, 'VITD submitted')).toMatchObject({ labTestIds: [...ids, 'VITD submitted'] });
});

// Entering and revising also need the permission to view the work list, which is why the first and
// fifth cases offer nothing.
test.each([
  ['lab-test-results.enter', []],
  ['work-invoice-list.view lab-test-results.enter', ['Enter results', 'run', 'enter']],
  ['lab-test-samples.manage', ['Collect samples', 'collect', 'collectMore']],
  ['patient-payments.manage', ['Take ₹350']],
  ['patient-invoices.manage lab-test-results.approve', []],
  ['work-invoice-list.view lab-test-results.approve', ['revise']],
  ['patient-invoice-reports.print', ['Give the report']],
])('with the permissions %s, an invoice offers the steps %j', (permissions, steps) => {
  // 35,000 paise are the ₹350 in the label of the payment step.
  const line = invoiceLine(7, { tests, balanceDuePaise: 35_000 });
  const powers = powersOf(permissions.split(' '));
  const work = { openStepBy: async () => true, openMoney() {}, collectNow: async () => {}, collecting: false };
  const ofTests = Object.entries(benchTestActions({ line, powers, work })).filter(([, step]) => step);
  expect([
    ...benchSteps({ line, powers, work }).map(({ label }) => label),
    ...ofTests.map(([name]) => name),
    ...(canGiveReport({ line, powers }) ? ['Give the report'] : []),
  ]).toEqual(steps);
});

const powers = { enters: true, collects: true, prints: true };

test.each([
  [{ startTestId: 'FBS collected', powers }, 'enter'],
  [{ startTestId: 'FBS collected', powers: { ...powers, enters: false } }, undefined],
  [{ startTestId: 'LFT in-progress', powers }, undefined],
  [{ startTestId: 'CBC waiting', powers }, undefined],
  [{ start: 'collect', startTestId: 'FBS collected', powers }, 'collect'],
  [{ start: 'collect', powers: { ...powers, collects: false } }, undefined],
  [{ start: 'whatsapp', powers }, 'report'],
  [{ powers }, undefined],
] as const)('an invoice opened with %j begins with %s', (opening, kind) => {
  expect(chooseOpeningStep({ tests, cancelled: false }, opening)?.kind).toBe(kind);
  // Cancelling blocks result entry alone; collecting and reports still open as asked.
  expect(chooseOpeningStep({ tests, cancelled: true }, opening)?.kind).not.toBe('enter');
});

test.each([
  [37, 'years', 'female', '37 F'],
  [4, 'months', 'female', '4 m F'],
  [6, 'days', 'male', '6 d M'],
] as const)('a patient of %d %s, %s, is shown as %s', (value, unit, sex, short) => {
  expect(shortAgeSex({ held: true, age: { value, unit }, sex })).toBe(short);
  expect(shortAgeSex({ held: false, age: { value, unit }, sex })).toBeNull();
});
