// Shows the short codes of an invoice's tests. Letters mark a test with values out of range, such as H for high.
import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import type { Mark } from '@orvane/contracts';
import { Fragment } from 'react';

/**
 * The letters shown after a test's code if its values are out of range, such as "HL" after "CBC". They always appear in this
 * order.
 */
const MARK_LETTERS = [
  ['high', 'H'],
  ['low', 'L'],
  ['abnormal', 'A'],
] as const satisfies readonly [Mark, string][];

type Letter = (typeof MARK_LETTERS)[number][1];

const MARK_WORDS: Readonly<Record<Letter, string>> = { H: 'high', L: 'low', A: 'abnormal' };

/** A test that holds at least one value out of its range. */
export type MarkedTest = { labTestId: string; code: string; letters: Letter[] };

/** Returns the tests with a value out of range. Empty if the user may not see values. */
export function outOfRangeTests({ tests }: Pick<WorkInvoiceLine, 'tests'>): MarkedTest[] {
  return tests.flatMap(({ labTestId, shortCode, results = [] }) => {
    const letters = MARK_LETTERS.filter(([mark]) => results.some(result => result.mark === mark)).map(([, letter]) => letter);
    return letters.length > 0 ? [{ labTestId, code: shortCode, letters }] : [];
  });
}

/** Like `outOfRangeTests`, but leaves out tests that aren't released, because patients may not hear of their values yet. */
export const outOfRangeReleasedTests = ({ tests }: Pick<WorkInvoiceLine, 'tests'>): MarkedTest[] =>
  outOfRangeTests({ tests: tests.filter(({ stage }) => stage === 'released') });

const markWords = (letters: readonly Letter[]) => letters.map(letter => MARK_WORDS[letter]).join(' and ');

/** Returns a text such as "Out of range: CBC high and low, URINE abnormal". */
export const outOfRangeWords = (marked: readonly MarkedTest[]): string =>
  `Out of range: ${marked.map(({ code, letters }) => `${code} ${markWords(letters)}`).join(', ')}`;

export function MarkedCode({ code, letters }: Pick<MarkedTest, 'code' | 'letters'>) {
  return (
    <b className="text-late">
      {code}
      <sup aria-hidden="true" className="ml-px text-[0.75em] leading-none">
        {letters.join('')}
      </sup>
      <span className="sr-only"> {markWords(letters)}</span>
    </b>
  );
}

type MarkedCodesProps = { tests: readonly Pick<LineTest, 'labTestId' | 'shortCode'>[]; marked: readonly MarkedTest[] };

export function MarkedCodes({ tests, marked }: MarkedCodesProps) {
  return tests.map(({ labTestId, shortCode }, index) => {
    const found = marked.find(test => test.labTestId === labTestId);
    return (
      <Fragment key={labTestId}>
        {index > 0 && ' '}
        {found ? <MarkedCode {...found} /> : shortCode}
      </Fragment>
    );
  });
}
