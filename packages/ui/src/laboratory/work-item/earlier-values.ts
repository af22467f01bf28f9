// Prepares a patient's results from several visits for display. Results that the lab hasn't released yet are left out.
import type { LabTestView, LineTest, MarkedResult, PatientHistory, WorkInvoiceLine } from '@orvane/application';
import type { CopiedTest } from '@orvane/contracts';
import { isFlaggedMark, isSameUnit } from '@orvane/domain';
import { shortDateText } from '../../words/date-texts.ts';
import { releasedValues } from '../patient/visit-words.ts';
import type { PreviousValue, PreviousValues } from './test-results.ts';

type Visit = Pick<WorkInvoiceLine, 'placedAt' | 'cancelled' | 'tests'>;

/** The day of a visit, such as "12 Nov", in the format of `shortDateText`. */
export const dayOf = ({ placedAt }: Pick<Visit, 'placedAt'>, timeZone: string): string => shortDateText(placedAt, timeZone);

/**
 * Returns the most recent value of each parameter from the patient's earlier visits. `views` are the tests of the open invoice. They
 * also have the values of visits that are only on the server, but not whether these values were too high or too low.
 */
export function previousValues(
  history: Pick<PatientHistory, 'earlier'> | null,
  timeZone: string,
  views: ReadonlyMap<string, Pick<LabTestView, 'test' | 'previous'>> = new Map(),
): PreviousValues {
  const newest = new Map<string, PreviousValue>();
  for (const visit of history?.earlier ?? []) {
    if (visit.cancelled) continue;
    for (const test of visit.tests) {
      for (const { code, value, unit, mark } of releasedValues(test)) {
        const key = `${test.shortCode}:${code}`;
        if (!newest.has(key)) newest.set(key, { value, unit, day: dayOf(visit, timeZone), flagged: isFlaggedMark(mark) });
      }
    }
  }
  for (const { test, previous } of views.values()) {
    for (const [code, { value, unit = '', placedAt }] of Object.entries(previous)) {
      const key = `${test.shortCode}:${code}`;
      const day = shortDateText(placedAt, timeZone);
      const found = newest.get(key);
      // The same value of the same day is from the visit found above. Any other value is from a visit that isn't in `history`.
      if (found?.value === value && found.day === day) continue;
      newest.set(key, { value, unit, day, flagged: false });
    }
  }
  return newest;
}

const testsOf = ({ tests }: Pick<Visit, 'tests'>, shortCode: string) => tests.filter(test => test.shortCode === shortCode);

/** The released value of a parameter on a visit, or null if there is none. */
export function valueOn(visit: Pick<Visit, 'tests'>, shortCode: string, code: string): MarkedResult | null {
  const values = testsOf(visit, shortCode).flatMap(releasedValues);
  return values.find(value => value.code === code) ?? null;
}

/**
 * Returns each test once, from the newest visit on which it has released values. `visits` must be sorted with the newest first.
 */
export function findNewestTestsWithValues(visits: readonly Pick<Visit, 'tests'>[]): LineTest[] {
  const newest = new Map<string, LineTest>();
  for (const test of visits.flatMap(({ tests }) => tests)) {
    if (!newest.has(test.shortCode) && releasedValues(test).length > 0) newest.set(test.shortCode, test);
  }
  return [...newest.values()];
}

/** The names and parameters of tests, by the test's short code. */
export type TestNames = ReadonlyMap<string, Pick<CopiedTest, 'name' | 'parameters'>>;

export interface ValuesRow {
  code: string;
  name: string;
  unit: string;
  /**
   * One cell for each visit, or null if the visit has no value. The `unit` of a cell is empty if it is the same as the row's
   * unit.
   */
  cells: ({ value: string; unit: string; mark: MarkedResult['mark'] } | null)[];
}

interface TestRows {
  shortCode: string;
  name: string | undefined;
  rows: ValuesRow[];
}

/** Lists the tests of several visits, with a row for each parameter that has a value on at least one visit. */
export function valuesByVisit(visits: readonly Pick<Visit, 'tests'>[], names: TestNames): TestRows[] {
  return findNewestTestsWithValues(visits).map(({ shortCode }) => {
    const known = names.get(shortCode);
    const met = visits.flatMap(visit => testsOf(visit, shortCode)).flatMap(({ results = [] }) => results);
    const parameters = known?.parameters ?? [...new Set(met.map(({ code }) => code))].map(code => ({ code, name: code }));
    const rows = parameters.flatMap(({ code, name }) => {
      const values = visits.map(visit => valueOn(visit, shortCode, code));
      if (values.every(value => value === null)) return [];
      const unit = values.find(value => value?.unit)?.unit ?? '';
      const cells = values.map(value => value && { ...value, unit: isSameUnit(value.unit, unit) ? '' : value.unit });
      return [{ code, name, unit, cells }];
    });
    return { shortCode, name: known?.name, rows };
  });
}
