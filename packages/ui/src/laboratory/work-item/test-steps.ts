// The steps of a lab test in words, with their times.
import type { LabTestRecord, LabTestView } from '@orvane/application';
import { calendarDate, localParts, ownValue } from '@orvane/domain';
import { formatTime } from '@orvane/templates/page';
import { dayAndMonth } from '../../words/time-text.ts';

/** Shown instead of the name of a person who isn't in this computer's staff list. */
export const NOBODY = 'someone not on this computer';

type StepWords = {
  words: string;
  /** True for an unusual step, which is shown even while the test's history is collapsed. */
  unusual?: true;
};

const RECORD_WORDS: Readonly<Record<LabTestRecord['type'], StepWords>> = {
  LabTestSampleCollected: { words: 'Collected' },
  LabTestSampleRejected: { words: 'Sample rejected', unusual: true },
  LabTestSampleCollectionUndone: { words: 'Collection undone', unusual: true },
  LabTestResultsSaved: { words: 'Results entered' },
  LabTestSubmitted: { words: 'Submitted' },
  LabTestSentBack: { words: 'Sent back', unusual: true },
  LabTestReleased: { words: 'Released' },
  LabTestRevised: { words: 'Revised', unusual: true },
  LabTestMarkedNotDone: { words: 'Marked not done', unusual: true },
  LabTestReopened: { words: 'Reopened', unusual: true },
  LabTestSloBreachReasonAdded: { words: 'Reason for the delay', unusual: true },
  LabTestSourceChanged: { words: 'Moved to another source' },
  LabTestClaimed: { words: 'Claimed' },
};

/**
 * The name of a step in a test's history, such as "Results entered". Returns the type itself if it is unknown, as in a record
 * from a newer version of the program.
 */
export const stepWords = ({ type }: LabTestRecord): string => ownValue(RECORD_WORDS, type)?.words ?? type;

export const isUnusual = ({ type }: LabTestRecord): boolean => ownValue(RECORD_WORDS, type)?.unusual ?? false;

/**
 * Whether the record belongs to the test's chain of steps, in which each record refers to the previous one. Other records, such
 * as the reason for a delay, are independent. They come last in the list of records, whenever they were made.
 */
export const isInChain = (record: LabTestRecord): boolean => 'after' in record;

/** The text that a user entered for a step of the lab work: a reason, or a note for the people at the bench. */
export function stepText(record: LabTestRecord): string | null {
  if ('reason' in record) return record.reason;
  return 'note' in record ? record.note : null;
}

/**
 * Returns who did a step of a lab test, and when. For a collected sample, these are the person and the time of the collection,
 * not of its recording.
 */
export const staffAndTimeOfStep = (record: LabTestRecord): { staffId: string; at: string } =>
  record.type === 'LabTestSampleCollected'
    ? { staffId: record.collectedBy, at: record.collectedAt }
    : { staffId: record.staffId, at: record.occurredAt };

/**
 * Returns a text for each time, such as "2:39 pm" or "7 Nov, 2:39 pm". The day is added only if it differs from the day of the
 * previous time. The first time is compared with `since`.
 */
export function stepTimes(instants: readonly string[], since: string, timeZone: string): string[] {
  let before = calendarDate(since, timeZone);
  return instants.map(instant => {
    const at = localParts(instant, timeZone);
    const day = calendarDate(instant, timeZone);
    const text = day === before ? formatTime(at) : `${dayAndMonth(at)}, ${formatTime(at)}`;
    before = day;
    return text;
  });
}

const latest = (records: readonly LabTestRecord[]) =>
  records.reduce<LabTestRecord | undefined>(
    (last, record) => (last && Date.parse(last.occurredAt) > Date.parse(record.occurredAt) ? last : record),
    undefined,
  );

/** The latest step of a test with its time, or null if nothing was done yet. */
export function latestStep(
  { records }: Pick<LabTestView, 'records'>,
  since: string,
  timeZone: string,
): { words: string; time: string } | null {
  // A release can have an earlier time than the entry of its results, if these were entered on a computer whose clock was ahead.
  // So the other records are compared with the latest time in the chain, not with the time of its last record.
  const chain = records.filter(isInChain);
  const chainEnd = latest(chain);
  const other = latest(records.filter(record => !isInChain(record)));
  const step = chainEnd && !(other && Date.parse(other.occurredAt) > Date.parse(chainEnd.occurredAt)) ? chain.at(-1) : other;
  if (!step) return null;
  const times = stepTimes(
    records.map(record => staffAndTimeOfStep(record).at),
    since,
    timeZone,
  );
  return { words: stepWords(step), time: times[records.indexOf(step)] ?? '' };
}

export const nameIn = ({ staffNames }: Pick<LabTestView, 'staffNames'>, staffId: string): string =>
  ownValue(staffNames, staffId) ?? NOBODY;
