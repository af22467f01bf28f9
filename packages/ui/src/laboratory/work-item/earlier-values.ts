// A patient's released values across visits: beside an open report, and as a grid with a column for each visit.
import type { LineTest, MarkedResult, PatientHistory, WorkInvoiceLine } from '@orvane/application';
import type { CopiedTest } from '@orvane/contracts';
import { isFlaggedMark } from '@orvane/domain';
import { shortDateText } from '../../words/date-texts.ts';
import { releasedValues } from '../patient/visit-words.ts';
import type { PreviousValue, PreviousValues } from './test-results.ts';

type Visit = Pick<WorkInvoiceLine, 'placedAt' | 'cancelled' | 'tests'>;

/** As in 12 Nov, with the year for another one than this. */
export const dayOf = ({ placedAt }: Pick<Visit, 'placedAt'>, timeZone: string): string => shortDateText(placedAt, timeZone);

/** The newest earlier value of every parameter. */
export function previousValues(history: Pick<PatientHistory, 'earlier'> | null, timeZone: string): PreviousValues {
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
  return newest;
}

const testsOf = ({ tests }: Pick<Visit, 'tests'>, shortCode: string) => tests.filter(test => test.shortCode === shortCode);

/** What a parameter was on a visit; null where it wasn't released. */
export function valueOn(visit: Pick<Visit, 'tests'>, shortCode: string, code: string): MarkedResult | null {
  const values = testsOf(visit, shortCode).flatMap(releasedValues);
  return values.find(value => value.code === code) ?? null;
}

/** On the newest visit that has a value of each test. */
export function testsWithValues(visits: readonly Pick<Visit, 'tests'>[]): LineTest[] {
  const newest = new Map<string, LineTest>();
  for (const test of visits.flatMap(({ tests }) => tests)) {
    if (!newest.has(test.shortCode) && releasedValues(test).length > 0) newest.set(test.shortCode, test);
  }
  return [...newest.values()];
}

/** What the read of a test tells of its parameters, by short code. */
export type TestNames = ReadonlyMap<string, Pick<CopiedTest, 'name' | 'parameters'>>;

export interface ValuesRow {
  code: string;
  name: string;
  unit: string;
  /** One for each visit; a unit that has changed since stands beside its value. */
  cells: ({ value: string; unit: string; mark: MarkedResult['mark'] } | null)[];
}

interface TestRows {
  shortCode: string;
  name: string | undefined;
  rows: ValuesRow[];
}

/** The tests of some visits, with a row for each parameter that had a value on one of them. */
export function valuesOver(visits: readonly Pick<Visit, 'tests'>[], names: TestNames): TestRows[] {
  return testsWithValues(visits).map(({ shortCode }) => {
    const known = names.get(shortCode);
    const met = visits.flatMap(visit => testsOf(visit, shortCode)).flatMap(({ results = [] }) => results);
    const parameters = known?.parameters ?? [...new Set(met.map(({ code }) => code))].map(code => ({ code, name: code }));
    const rows = parameters.flatMap(({ code, name }) => {
      const values = visits.map(visit => valueOn(visit, shortCode, code));
      if (values.every(value => value === null)) return [];
      const unit = values.find(value => value?.unit)?.unit ?? '';
      const cells = values.map(value => value && { ...value, unit: value.unit === unit ? '' : value.unit });
      return [{ code, name, unit, cells }];
    });
    return { shortCode, name: known?.name, rows };
  });
}
