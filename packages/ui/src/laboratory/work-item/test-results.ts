// The texts in the table of an invoice's tests: the state of each test, and a short summary of its results.
import type { LabTestView, LineTest, MarkedResult, WorkInvoiceLine } from '@orvane/application';
import { byInstant, isFlaggedMark, type LabTestStage } from '@orvane/domain';
import type { PillTone } from '@orvane/ui-kit';
import { formatWhen } from '../../words/time-text.ts';
import { deletedValuesText, findDeletedValues } from '../deleted-values.ts';
import { isBlank } from '../entry/entry-model.ts';
import { markText } from '../lab-text.ts';
import { nameIn, stepTimes } from './test-steps.ts';
import type { TestViews } from './test-views.ts';

const STATUS: Readonly<Record<LabTestStage, { words: string; tone: PillTone }>> = {
  waiting: { words: 'To collect', tone: 'neutral' },
  collected: { words: 'To enter', tone: 'neutral' },
  'in-progress': { words: 'In progress', tone: 'neutral' },
  submitted: { words: 'Waiting approval', tone: 'late' },
  released: { words: 'Released', tone: 'ok' },
  'not-done': { words: 'Not done', tone: 'neutral' },
};

/** The status of a test. For a test in progress whose values are loaded, the text also says how many values are entered. */
export function tableStatus(
  { stage }: Pick<LineTest, 'stage'>,
  view: LabTestView | undefined,
): { words: string; tone: PillTone } {
  const status = STATUS[stage];
  if (stage !== 'in-progress' || !view) return status;
  const filled = view.state.results.filter(result => !isBlank(result)).length;
  return { ...status, words: `${status.words} · ${filled} of ${view.test.parameters.length}` };
}

const COUNTED: readonly [words: string, stages: readonly LabTestStage[]][] = [
  ['to collect', ['waiting']],
  ['to enter', ['collected', 'in-progress']],
  ['waiting approval', ['submitted']],
  ['released', ['released']],
  ['not done', ['not-done']],
];

/** Counts the tests by stage, such as "2 to collect · 1 released". */
export function stageCounts(tests: readonly Pick<LineTest, 'stage'>[]): string {
  if (tests.length === 0) return 'No lab work';
  return COUNTED.map(([words, stages]) => ({ words, number: tests.filter(({ stage }) => stages.includes(stage)).length }))
    .filter(({ number }) => number > 0)
    .map(({ words, number }) => `${number} ${words}`)
    .join(' · ');
}

export const valuesOf = ({ results = [] }: Pick<LineTest, 'results'>): MarkedResult[] =>
  results.filter(result => !isBlank(result));

export type ShortResult = { words: string; look: 'flagged' | 'ok' | 'quiet' | 'plain' };

/** Describes a test's values in a few words, such as "All normal". Null if there is nothing to say yet. */
export function resultOf(
  test: Pick<LineTest, 'stage' | 'results' | 'filled'>,
  view: LabTestView | undefined,
): ShortResult | null {
  const values = valuesOf(test);
  const [first] = values;
  if (!first) return null;
  const parameters = view ? view.test.parameters.length : (test.results?.length ?? 0);
  if (parameters === 1 && values.length === 1) {
    const words = [first.value, first.unit, markText(first.mark)].filter(Boolean).join(' ');
    return { words, look: isFlaggedMark(first.mark) ? 'flagged' : 'plain' };
  }
  const share = (some: readonly MarkedResult[]) => `${some.length}/${values.length}`;
  const flagged = values.filter(({ mark }) => isFlaggedMark(mark));
  if (flagged.length > 0) return { words: `Flagged ${share(flagged)}`, look: 'flagged' };
  if (test.stage !== 'submitted' && test.stage !== 'released') return null;
  const deleted = test.stage === 'submitted' && view ? findDeletedValues(view.records, values).size : 0;
  if (deleted > 0) return { words: deletedValuesText(deleted), look: 'flagged' };
  // A value that wasn't checked must not be shown as normal.
  const unchecked = values.filter(({ mark }) => mark !== 'normal');
  if (unchecked.length > 0) return { words: `No check ran ${share(unchecked)}`, look: 'quiet' };
  // Many labs leave some parameters empty for every patient, so this isn't a warning.
  return test.filled ? { words: 'All normal', look: 'ok' } : { words: `${values.length} normal`, look: 'quiet' };
}

/**
 * Hides values that patients must not hear of: those that an approver has sent back, until they are saved again, and those of a
 * test that was marked as not done.
 */
export const hideWithdrawnValues = (test: LineTest): LineTest =>
  test.isUnchangedSinceSentBack || test.stage === 'not-done' ? { ...test, results: [] } : test;

/** Adds "not yet released" to the summary of a test that isn't released. "All normal" is then no longer green. */
export function labelUnreleased({ stage }: Pick<LineTest, 'stage'>, { words, look }: ShortResult): ShortResult {
  if (stage === 'released') return { words, look };
  return { words: `${words} · not yet released`, look: look === 'ok' ? 'quiet' : look };
}

/** Says whether and when a sample was collected. `tests` are the tests that use this sample. */
export function collectedWords(
  tests: readonly LineTest[],
  views: TestViews,
  { placedAt }: Pick<WorkInvoiceLine, 'placedAt'>,
  timeZone: string,
): string {
  // A test that was marked as not done is only counted if it has a sample.
  const counted = tests.filter(({ stage, labTestId }) => stage !== 'not-done' || holdsSample(views.get(labTestId)));
  const collected = counted.filter(({ stage }) => stage !== 'waiting');
  if (collected.length === 0) return 'not collected';
  const share = collected.length < counted.length ? `${collected.length} of ${counted.length} ` : '';
  const collections = collected
    .flatMap(({ labTestId }) => {
      const view = views.get(labTestId);
      // Skips a test if its records were loaded before the current sample was collected. The newest sample in these records may
      // be an earlier one that was rejected.
      if (!view || view.state.stage === 'waiting') return [];
      const collection = view.records.findLast(record => record.type === 'LabTestSampleCollected');
      return collection ? [{ at: collection.collectedAt, by: nameIn(view, collection.collectedBy) }] : [];
    })
    .sort(byInstant(({ at }) => at));
  const tubes = [...new Map(collections.map(tube => [`${formatWhen(tube.at, timeZone)} ${tube.by}`, tube])).values()];
  const times = stepTimes(
    tubes.map(({ at }) => at),
    placedAt,
    timeZone,
  );
  const named = tubes.map(({ by }, index) => `${times[index]} by ${by}`).join(', ');
  return `${share}collected${named && ` ${named}`}`;
}

const holdsSample = (view: LabTestView | undefined) =>
  view?.state.collections.some(({ rejectedAt }) => rejectedAt === null) ?? false;

/** A parameter's newest value from an earlier visit. */
export interface PreviousValue {
  value: string;
  unit: string;
  /** The day of the visit, such as "12 Nov". */
  day: string;
  flagged: boolean;
}

/** A patient's earlier values. The key is the test's short code, a colon and the parameter's code. */
export type PreviousValues = ReadonlyMap<string, PreviousValue>;

export const findPreviousValue = (
  previous: PreviousValues | undefined,
  { shortCode }: Pick<LineTest, 'shortCode'>,
  { code }: Pick<MarkedResult, 'code'>,
): PreviousValue | undefined => previous?.get(`${shortCode}:${code}`);

/**
 * Returns the day of the patient's earlier values for this test. If the values have different days, returns the most common day.
 */
export function dayOfTest(test: LineTest, previous: PreviousValues | undefined): string | null {
  const days = valuesOf(test).flatMap(value => findPreviousValue(previous, test, value)?.day ?? []);
  const groups = [...Map.groupBy(days, day => day)].sort(([, a], [, b]) => b.length - a.length);
  return groups[0]?.[0] ?? null;
}

/** Returns the day of the patient's previous results. Null if there are none, or if the day isn't the same for all tests. */
export function sharedDay(tests: readonly LineTest[], previous: PreviousValues | undefined): string | null {
  const days = new Set(tests.flatMap(test => dayOfTest(test, previous) ?? []));
  const [day = null] = days;
  return days.size === 1 ? day : null;
}
