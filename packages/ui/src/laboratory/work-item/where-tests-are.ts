// Describes how far an invoice's tests are, such as "waiting for approval". Lab staff and the people who give reports to patients
// see different words.
import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import type { LabTestStage } from '@orvane/domain';

const AT_BENCH: Readonly<Record<LabTestStage, string>> = {
  waiting: 'to collect',
  collected: 'in the lab',
  'in-progress': 'in the lab',
  submitted: 'waiting for approval',
  released: 'released',
  'not-done': 'not done',
};

const outlabOf = ({ source }: LineTest) => (source?.kind === 'outlab' ? `at ${source.name}` : null);

const benchWords = (test: LineTest) =>
  (test.stage !== 'released' && test.stage !== 'waiting' && outlabOf(test)) || AT_BENCH[test.stage];

function pendingWords(test: LineTest): string {
  if (test.rejectReason) return 'waiting for a new sample';
  if (test.stage === 'waiting') return 'not collected';
  if (test.stage === 'submitted') return 'waiting for approval';
  return outlabOf(test) ?? 'in the lab';
}

type TestsSomewhere = { words: string; codes: string[] };

const grouped = (tests: readonly LineTest[], wordsOf: (test: LineTest) => string): TestsSomewhere[] =>
  [...Map.groupBy(tests, wordsOf)].map(([words, some]) => ({ words, codes: some.map(({ shortCode }) => shortCode) }));

export const testsExceptNotDone = ({ tests }: Pick<WorkInvoiceLine, 'tests'>): LineTest[] =>
  tests.filter(({ stage }) => stage !== 'not-done');

export const groupTestCodesByProgress = (line: Pick<WorkInvoiceLine, 'tests'>): TestsSomewhere[] =>
  grouped(testsExceptNotDone(line), benchWords);

/**
 * Lists the tests that aren't released yet, such as "CBC and HB not collected · TSH at Metro Labs". Empty if all are released.
 */
export function pendingText(line: Pick<WorkInvoiceLine, 'tests'>): string {
  const pending = testsExceptNotDone(line).filter(({ stage }) => stage !== 'released');
  return grouped(pending, pendingWords)
    .map(({ codes, words }) => `${listed(codes)} ${words}`)
    .join(' · ');
}

const listed = (codes: readonly string[]) =>
  codes.length > 1 ? `${codes.slice(0, -1).join(', ')} and ${codes.at(-1)}` : codes.join();
