/*
 * Builds the demo lab's catalog, invoicing and report setup once, then tests them in two ways.
 * Some tests search all parameters or packages for entries that break a rule and expect an exact
 * list, so a failure shows the offending codes. The others type values into one test through
 * `judged`, which runs the domain's own evaluation, and compare the mark and notes at the edges of
 * a range.
 */
import { copyTest } from '@orvane/application';
import { catalogSnapshotSchema, invoicingSetupSchema, reportSetupSchema } from '@orvane/contracts';
import { type Age, ageInDays, evaluateEntry, findOverlap, formulaRefs, parseFormula, ruleCoverage } from '@orvane/domain';
import { describe, expect, test } from 'vitest';
import { demoSnapshots } from './index.ts';

/**
 * This runs while the file loads, so an error in building the setup stops every test here, not
 * just one.
 */
const { catalog, invoicing, reportSetup } = demoSnapshots();
/**
 * Each parameter keeps the content of its test beside it, so that a failing check can name the
 * test by its short code.
 */
const parameters = catalog.tests.flatMap(({ content }) => content.parameters.map(parameter => ({ test: content, parameter })));

const testOf = (shortCode: string) => {
  const found = catalog.tests.find(({ content }) => content.shortCode === shortCode);
  if (!found) throw new Error(`No test ${shortCode}`);
  return copyTest(found, catalog.departments);
};

/** The mark and the notes of one parameter, after values were typed for a woman of an age. */
function judged(shortCode: string, code: string, typed: Record<string, string>, age: Age) {
  // Only typed parameters get a result, and nothing is overridden. A parameter that is judged but
  // not typed, such as IBIL, must therefore get its value from its formula.
  const results = Object.entries(typed).map(([of, value]) => ({
    code: of,
    value,
    calculatedOverride: false,
    markOverride: null,
  }));
  // The sex is fixed, so ranges for men can't be tested through this helper. An unknown `code`
  // gives undefined for both fields, while a parameter without notes gives an empty text.
  // Expecting '' therefore also proves that the parameter was evaluated.
  const found = evaluateEntry(testOf(shortCode), results, { sex: 'female', ageDays: ageInDays(age) }).get(code);
  return { mark: found?.mark, notes: found?.notes.join() };
}

const GROWN_UP: Age = { value: 40, unit: 'years' };
const days = (value: number): Age => ({ value, unit: 'days' });

describe('the demo lab', () => {
  test('has snapshots that a computer can read', () => {
    // The snapshots have no revision of their own, so one is added before parsing. It is a text
    // for the catalog and the report setup, but a number for invoicing. Comparing `error` instead
    // of `success` makes a failure print what is wrong.
    expect(catalogSnapshotSchema.safeParse({ revision: '1', ...catalog }).error).toBeUndefined();
    expect(invoicingSetupSchema.safeParse({ revision: 1, invoiceCode: 'A', ...invoicing }).error).toBeUndefined();
    expect(reportSetupSchema.safeParse({ revision: '1', ...reportSetup }).error).toBeUndefined();
  });

  test('has no test name or short code twice', () => {
    const codes = catalog.tests.map(({ content }) => content.shortCode);
    expect(new Set(codes).size).toBe(codes.length);
    expect(codes.length).toBeGreaterThanOrEqual(60);
    const known = new Set(catalog.tests.map(({ id }) => id));
    expect(catalog.packages.flatMap(({ testIds }) => testIds).filter(id => !known.has(id))).toEqual([]);
  });

  test('sells each package for less than its tests', () => {
    // A test without a price counts as 0. A package for 500 with one test of 400 and one without a
    // price would thus be reported as too dear.
    const priceOf = new Map(catalog.tests.map(({ id, pricePaise }) => [id, pricePaise ?? 0]));
    // An equal price is also too dear, and so is a package without tests, because its sum is 0.
    const dear = catalog.packages.filter(
      ({ pricePaise, testIds }) => pricePaise >= testIds.reduce((sum, id) => sum + (priceOf.get(id) ?? 0), 0),
    );
    expect(dear.map(({ shortCode }) => shortCode)).toEqual([]);
  });

  test('prints every range by which it marks results', () => {
    const printed = (testCode: string, code: string) => {
      const found = parameters.find(({ test, parameter }) => test.shortCode === testCode && parameter.code === code);
      return [found?.parameter.referenceText, found?.parameter.fixedNote];
    };
    expect(printed('CREAT', 'CREAT')).toEqual([
      'Men: 0.7 - 1.3\nWomen: 0.6 - 1.1',
      'Children under 1 month: 0.3 - 1.0; under 1 year: 0.2 - 0.4; under 12 years: 0.3 - 0.7; under 18 years: 0.5 - 1.0',
    ]);
    // Without the `m` flag, `^` and `$` stand for the whole text, and a dot doesn't match a line
    // break. The text must therefore have exactly four lines.
    expect(printed('PSA', 'PSA')[0]).toMatch(/^Men 18 - 49 years: ≤ 2.5\nMen 50 - 59 years: .*\n.*\nMen from 70 years: ≤ 6.5$/);
    expect(printed('ALP', 'ALP')[1]).toContain('under 16 years (boys): 130 - 530; under 16 years (girls): 70 - 410');
  });

  test('prints a range for women wherever it prints one for men, except in tests that are only for men', () => {
    const onlyMen = parameters.filter(
      ({ parameter: { referenceText } }) => /^Men/.test(referenceText) && !/Women/.test(referenceText),
    );
    expect([...new Set(onlyMen.map(({ test }) => test.shortCode))].sort()).toEqual(['PSA', 'SEMEN']);
  });

  test('prints ranges for pregnant women only in the tests for pregnant women', () => {
    // Both texts are searched, because a range can be printed in either of them.
    const printing = parameters.filter(({ parameter }) =>
      /trimester|gestational/.test(`${parameter.referenceText} ${parameter.fixedNote}`),
    );
    expect([...new Set(printing.map(({ test }) => test.shortCode))].sort()).toEqual(['GTTP', 'TSHP']);
  });

  test.each([
    ['CBC', 'Men: 13.0 - 17.0\nWomen: 12.0 - 15.0', '4 - 10'],
    ['CBCC', 'Under 6 years: 11.0 - 14.0\nFrom 6 years: 11.5 - 15.5', 'Under 6 years: 5 - 16\nFrom 6 years: 5 - 13'],
    [
      'CBCI',
      'Under 14 days: 14.0 - 22.0\nUnder 2 months: 11.5 - 16.5\nUnder 3 months: 9.4 - 13.0\nFrom 3 months: 11.1 - 14.1',
      'Under 2 days: 9 - 30\nUnder 1 month: 7 - 23\nUnder 3 months: 5 - 19\nFrom 3 months: 6 - 18',
    ],
  ])('%s prints only the ranges of its own patients, but marks results at every age', (shortCode, haemoglobin, leucocytes) => {
    const found = new Map(testOf(shortCode).parameters.map(one => [one.code, one]));
    expect([found.get('HB'), found.get('TLC')]).toMatchObject([
      { referenceText: haemoglobin, fixedNote: '' },
      { referenceText: leucocytes, fixedNote: '' },
    ]);
    expect(found.get('MONO')?.referenceText).toBe('2 - 10');
    // The same haemoglobin is judged at 5 days, 9 years and 40 years in each of the three tests,
    // also at ages for which the test prints no range.
    const marks = [days(5), { value: 9, unit: 'years' } as const, GROWN_UP].map(
      age => judged(shortCode, 'HB', { HB: '11.8' }, age).mark,
    );
    // 11.8 is below 14.0 for a baby under 14 days, inside 11.5 - 15.5 for a child from 6 years,
    // and below 12.0 for a woman.
    expect(marks).toEqual(['low', 'normal', 'low']);
  });

  test('compares a patient’s value with at most one reference range', () => {
    const doubled = parameters.filter(({ parameter }) => findOverlap(parameter.rules));
    expect(doubled.map(({ test, parameter }) => `${test.shortCode} ${parameter.code}`)).toEqual([]);
  });

  test('has a rule for every age, except for tests that are only for one sex or for adults', () => {
    const measured = parameters.filter(({ parameter }) => parameter.resultType === 'number');
    const gaps = measured.filter(({ parameter }) => ruleCoverage(parameter.rules).gaps.length > 0);
    // The list is exact in both directions: a new test with a gap fails here, and so does a listed
    // test whose gaps were all closed.
    expect([...new Set(gaps.map(({ test }) => test.shortCode))].sort()).toEqual(['BHCG', 'FSHLH', 'PSA', 'SEMEN']);
  });

  test('calculates values only from values of the same test', () => {
    for (const { test: content, parameter } of parameters) {
      if (parameter.formula === null) continue;
      const codes = content.parameters.map(({ code }) => code);
      for (const code of formulaRefs(parseFormula(parameter.formula))) expect(codes).toContain(code);
    }
  });

  // The pairs show that each upper limit still counts as normal: 6 on day 0, 8 on day 1, and 12
  // from day 2 to day 13. On day 14 the adult-sized value 1.3 is already high.
  test.each([
    ['6.1', 0, 'high'],
    ['6', 0, 'normal'],
    ['8.1', 1, 'high'],
    ['8', 1, 'normal'],
    ['12', 2, 'normal'],
    ['12.1', 13, 'high'],
    ['1.3', 14, 'high'],
  ])('marks a bilirubin of %s on day %i of a life as %s', (TBIL, day, mark) => {
    expect(judged('BILI', 'TBIL', { TBIL }, days(day)).mark).toBe(mark);
    // IBIL is not typed here, so this checks that the calculated value follows the same limits by
    // day as TBIL.
    expect(judged('BILI', 'IBIL', { TBIL, DBIL: '0.3' }, days(day)).mark).toBe(mark);
  });

  test('marks what no blood can hold', () => {
    const negative = judged('LIPID', 'LDL', { TC: '100', HDL: '60', TG: '400' }, GROWN_UP);
    expect(negative).toEqual({ mark: 'low', notes: 'A negative LDL is not valid.' });
  });

  // Each row has the highest value that needs a call to the doctor, and the next one, which must
  // not have a note.
  test.each([
    ['ELEC', 'K', '2.7', '2.8'],
    ['RFT', 'NA', '120', '121'],
    ['CA', 'CA', '6.9', '7'],
    ['RBS', 'GLUR', '53', '54'],
    ['PPBS', 'GLUPP', '53', '54'],
    ['GTT', 'GTTF', '53', '54'],
  ])('has a doctor told at once of a dangerously low value: %s %s %s', (shortCode, code, dangerous, low) => {
    const notesOf = (value: string) => judged(shortCode, code, { [code]: value }, GROWN_UP).notes;
    expect(notesOf(dangerous)).toMatch(/^Low .*: the treating doctor should be told at once\.$/);
    expect(notesOf(low)).toBe('');
  });

  test('has a doctor told at once of fewer than 500 neutrophils', () => {
    // ANC is calculated: a TLC of 1 thousand with 49 percent neutrophils makes 490, and with 50
    // percent exactly 500, which no longer gets the note.
    const notesOf = (NEUT: string) => judged('CBC', 'ANC', { TLC: '1', NEUT }, GROWN_UP).notes;
    expect(notesOf('49')).toContain('the treating doctor should be told at once.');
    expect(notesOf('50')).toBe('');
  });

  test('marks a TSH of 39 as normal only in the first 5 days, and prints no note about babies on an adult’s report', () => {
    // The order is 39 on day 4, 39 on day 5, then 39.1 on the same two days. Ages start at day 0,
    // so day 4 is the last of the first 5 days.
    const found = ['39', '39.1'].flatMap(TSH => [4, 5].map(day => judged('TSH', 'TSH', { TSH }, days(day)).mark));
    expect(found).toEqual(['normal', 'high', 'high', 'high']);
    expect(judged('TSH', 'TSH', { TSH: '39.1' }, GROWN_UP)).toEqual({ mark: 'high', notes: '' });
  });

  // These values lie between the usual steps, such as 6.45 between 6.4 and 6.5. If the conditions
  // of the notes left a space there, the value would get no note.
  test.each([
    ['HBA1C', 'A1C', '6.45', 'In the range of prediabetes.'],
    ['FBS', 'GLUF', '125.5', 'Impaired fasting glucose.'],
    ['TSHP', 'TSH', '2.505', 'Too high for the 1st trimester.'],
    ['TSHP', 'TSH', '0.195', 'Too low for the 2nd and 3rd trimesters.'],
    ['TSHP', 'TSH', '0.295', 'Too low for the 3rd trimester.'],
  ])('has a note for a value with more digits than usual: %s %s %s', (shortCode, code, value, note) => {
    expect(judged(shortCode, code, { [code]: value }, GROWN_UP).notes).toBe(note);
  });

  test('has a doctor told at once of a dangerously high bilirubin in a newborn', () => {
    const notesOf = (TBIL: string) => judged('LFT', 'TBIL', { TBIL }, days(3)).notes;
    expect(notesOf('15')).toBe('High bilirubin: in newborns, the treating doctor should be told at once.');
    expect(notesOf('14.9')).toBe('');
  });

  test('does not call a newborn’s normal glucose low', () => {
    // Mark and note are decided separately. At 3 days, 40 is normal but still gets a low-glucose
    // note, so the note itself has to mention newborns.
    const found = ['39', '40'].map(GLUR => judged('RBS', 'GLUR', { GLUR }, days(3)));
    expect(found).toEqual([
      { mark: 'low', notes: 'Low glucose: the treating doctor should be told at once.' },
      { mark: 'normal', notes: 'Low glucose, except in newborns: the treating doctor should be told at once.' },
    ]);
  });

  test('takes glucose after food, and each tolerance test, in tubes of their own', () => {
    const sampleTypes = ['FBS', 'PPBS', 'GTT'].map(shortCode => testOf(shortCode).sampleType);
    expect(new Set(sampleTypes).size).toBe(3);
  });

  // The last column is the highest count that is still normal. With 0, only 'Nil' is normal.
  test.each([
    ['URE', 'UPUS', 5],
    ['URE', 'URBC', 2],
    ['URE', 'UEPI', 5],
    ['STOOL', 'SPUS', 5],
    ['STOOL', 'SRBC', 0],
  ])('%s %s has a choice for every count, and a typed count stays as normal as it is', (shortCode, code, highest) => {
    const { options, normalOptions } = testOf(shortCode).parameters.find(one => one.code === code) ?? { options: [] };
    // Options without a digit, such as 'Nil' and 'Plenty', are dropped. A choice like '2-5'
    // becomes [2, 5], and a single '3' becomes [3].
    const ranges = options.filter(option => /\d/.test(option)).map(option => option.split('-').map(Number));
    // The defaults make [3] mean 3 to 3. A missing range becomes 0 to 0, which holds no count from
    // 1 up.
    const isWithin = (count: number, [from = 0, to = from]: number[] = []) => from <= count && count <= to;
    for (let count = 1; count <= 50; count++) {
      expect(ranges.some(range => isWithin(count, range))).toBe(true);
      // Takes the first option that begins with the typed digits, so the order of the options
      // matters.
      const completed = options.find(option => option.startsWith(String(count)));
      // A completion has to contain the typed count: 2 must not turn into '20-30'. Counts below 10
      // must have a completion, since a missing one fails here.
      if (completed || count < 10) expect(isWithin(count, completed?.split('-').map(Number))).toBe(true);
      // The count is part of the comparison only so that a failure shows which one was wrong.
      if (completed) expect([count, normalOptions?.includes(completed)]).toEqual([count, count <= highest]);
    }
    expect([options[0], options.at(-1)]).toEqual(['Nil', 'Plenty']);
    // `Number('Nil')` is NaN and fails the comparison, so 'Nil' is added by hand. A range is
    // normal only if its upper end is, and the order must match too.
    expect(normalOptions).toEqual(['Nil', ...options.filter(option => Number(option.split('-').at(-1)) <= highest)]);
  });
});
