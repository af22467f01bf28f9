/*
 * Checks the steps, texts and counts that readReadiness works out from the answers of the API.
 * Each test calls lab, which starts from the answers of a new lab and replaces those that the test
 * names. The base data is chosen so that nearly every step is still open, and a test then changes
 * only what its own step depends on.
 */
import { expect, test } from 'vitest';
import { parameter, rule, suggestion } from '../../page/made-up-catalog.ts';
import { INVOICING_SETUP, idOf, SETTINGS, STAFF } from '../../page/made-up-lab.ts';
import { REPORT_SETUP } from '../../page/made-up-report.ts';
import { readReadiness } from './readiness.ts';

type Api = Parameters<typeof readReadiness>[0];

/**
 * Counts as the starter machine: it has the starter's name, isn't retired, and has no brand, model
 * or serial number. Its sourceId is the defaultSourceId of TEST, so that test counts as run on it.
 */
const MACHINE = {
  id: idOf(1),
  sourceId: idOf(60),
  name: 'Machine 1',
  kind: 'analyser',
  brand: null,
  model: '',
  serial: null,
  retired: false,
};
/**
 * Leaves three steps open at once: its price equals the suggested one, it runs on the starter
 * machine, and its only range is a suggestion.
 */
const TEST = {
  active: true,
  pricePaise: 100,
  suggestedPricePaise: 100,
  defaultSourceId: idOf(60),
  content: { departmentCode: 'HAEM', parameters: [parameter('HB', 'Haemoglobin', { rules: [suggestion(1)] })] },
};
/**
 * The same content with a rule in place of the suggestion, so its ranges count as active.
 */
const CHECKED = { ...TEST.content, parameters: [parameter('HB', 'Haemoglobin', { rules: [rule(1)] })] };

/** Builds the checklist from made-up responses. They contain only the fields that the checklist reads. */
const lab = (answers: { [Name in keyof Api]?: () => unknown }) => {
  const api = {
    getSettings: () => SETTINGS,
    listPatientInvoiceReportSignatories: () => [],
    getReportSetup: () => REPORT_SETUP,
    getInvoicingSetup: () => INVOICING_SETUP,
    // Two of these three tests are active. Both run on the starter machine, but only the first has
    // the suggested price and lacks active ranges.
    listCatalogTests: () => [TEST, { ...TEST, active: false }, { ...TEST, pricePaise: 200, content: CHECKED }],
    listEquipment: () => [MACHINE],
    listStaff: () => STAFF.map(person => ({ ...person, staffRoleIds: ['role'] })),
    // The retired computer isn't counted, which leaves one.
    listLabComputers: () => ({ labComputers: [{ blockedAt: null }, { blockedAt: null, retiredAt: '2026-01-01T00:00:00Z' }] }),
    ...answers,
  };
  // Each answer runs inside an async function, so an error thrown by refuse becomes a rejected
  // promise, as with a real request. Thrown directly, it would escape before readReadiness could
  // catch it.
  const asked = Object.entries(api).map(([name, answer]) => [name, async () => answer()]);
  return readReadiness(Object.fromEntries(asked) as Api);
};
const refuse = (code: string) => () => {
  throw new Error(code);
};

test('the checklist of a new lab shows the state of each step', async () => {
  const { steps, required, doneCount, incomplete } = await lab({});
  expect(steps.map(({ id, state, done }) => [id, state, done])).toEqual([
    ['lab-details', 'Not saved yet', false],
    ['logo', 'None yet', false],
    ['signatory', 'Nobody yet', false],
    ['ranges', '1 test has missing or inactive ranges', false],
    ['tax-rate', '0%, not yet looked at', false],
    ['prices', '1 test still at the suggested price', false],
    ['equipment', '2 tests run on the starter Machine 1', false],
    ['staff', '3 people with a role', true],
    ['computers', '1 computer', false],
  ]);
  // Of the nine steps, the logo, the ranges and the computers are optional, which leaves 6. Only
  // the staff step is done.
  expect([required, doneCount, incomplete]).toEqual([6, 1, false]);
});

test('a step marked “Done as it is” counts as done, and a machine with a serial number isn’t the starter machine', async () => {
  const readiness = { done: ['tax-rate', 'staff', 'logo'], dismissed: true };
  const { steps, marks } = await lab({
    getSettings: () => ({ ...SETTINGS, readiness }),
    listEquipment: () => [{ ...MACHINE, serial: '17' }],
    listStaff: () => [],
  });
  const stands = Object.fromEntries(steps.map(({ id, state, seen, done }) => [id, [state, seen, done]]));
  expect(stands).toMatchObject({
    'tax-rate': ['No tax: kept at 0%', false, true],
    logo: ['None yet', false, true],
    equipment: ['Every test on a named piece or outlab', true, true],
    // The mark on this step is ignored, because people can't mark it as done.
    staff: ['0 people with a role', false, false],
  });
  // The marks come back as they were saved, including the one for staff that has no effect.
  expect(marks).toEqual(readiness);
});

test('a test counts as lacking ranges if one of them is not active, or if it has numbers but no ranges', async () => {
  const parameters = {
    active: CHECKED.parameters,
    partlyActive: [...CHECKED.parameters, parameter('MCV', 'Mean cell volume', { rules: [suggestion(2)] })],
    withoutRanges: [parameter('MCV', 'Mean cell volume')],
    withoutNumbers: [parameter('SMEAR', 'Smear', { resultType: 'text' })],
  };
  // Only partlyActive and withoutRanges count as lacking. In partlyActive, one suggestion is
  // enough although the other parameter has an active range. A text result needs no ranges.
  const tests = Object.values(parameters).map(parameters => ({ ...TEST, content: { ...TEST.content, parameters } }));
  const { steps } = await lab({ listCatalogTests: () => tests });
  expect(steps.find(({ id }) => id === 'ranges')?.state).toBe('2 tests have missing or inactive ranges');
});

test.each([
  ['automatic', '1 signatory · nobody signs for 2 departments'],
  ['manual', '1 signatory'],
])('with %s approval, a lab with one signatory shows: %s', async (approvalMode, state) => {
  const signatory = { id: idOf(7), retiredAt: null, staffDeactivated: false };
  const inDepartment = (departmentCode: string, active = true) => ({ ...TEST, active, content: { ...CHECKED, departmentCode } });
  const { steps } = await lab({
    // The second signatory is retired, so the count stays at 1.
    listPatientInvoiceReportSignatories: () => [signatory, { ...signatory, retiredAt: '2026-01-01T00:00:00Z' }],
    getReportSetup: () => ({ approvalMode, departments: [{ code: 'HAEM', patientInvoiceReportSignatories: [signatory] }] }),
    // HAEM has a signatory, BIO counts once despite its two tests, and HIST has no active test.
    // That leaves BIO and SERO, the 2 departments without a signatory.
    listCatalogTests: () => [TEST, inDepartment('BIO'), inDepartment('BIO'), inDepartment('SERO'), inDepartment('HIST', false)],
  });
  expect(steps.find(({ id }) => id === 'signatory')).toMatchObject({ state, done: true });
});

test.each([
  ['FORBIDDEN', false],
  ['OFFLINE', true],
])('if a request fails with %s, its step is left out, and the checklist counts as incomplete: %s', async (code, incomplete) => {
  const read = await lab({ listStaff: refuse(code) });
  // Staff is a required step, so leaving it out lowers the required count from 6 to 5. A refusal
  // for lack of permission doesn't make the checklist incomplete, but any other failure does.
  expect([read.steps.some(({ id }) => id === 'staff'), read.required, read.incomplete]).toEqual([false, 5, incomplete]);
});

test('the checklist can’t be loaded without the lab’s settings', async () => {
  // The settings hold the marks, and theirs is the one request whose failure isn't turned into
  // null.
  await expect(lab({ getSettings: refuse('OFFLINE') })).rejects.toThrow('OFFLINE');
});
