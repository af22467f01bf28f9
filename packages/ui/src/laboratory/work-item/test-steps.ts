// What was done with a lab test, in words and with its times.
import type { LabTestRecord, LabTestView } from '@orvane/application';
import { calendarDate, localParts, ownValue } from '@orvane/domain';
import { formatTime } from '@orvane/templates/page';
import { dayAndMonth } from '../../words/time-text.ts';

/** Of a person whom this computer's staff list lacks. */
export const NOBODY = 'someone not on this computer';

type StepWords = {
  words: string;
  /** Out of the ordinary: it shows in a folded history too. */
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

/** A newer version's kind of record has no words here yet. */
export const stepWords = ({ type }: LabTestRecord): string => ownValue(RECORD_WORDS, type)?.words ?? type;

export const isUnusual = ({ type }: LabTestRecord): boolean => ownValue(RECORD_WORDS, type)?.unusual ?? false;

/** Claims, reasons for lateness and moves follow no other record, and stand last in a read whenever they were made. */
export const isInChain = (record: LabTestRecord): boolean => 'after' in record;

/** What the person gave as the reason, or wrote to the bench. */
export function stepText(record: LabTestRecord): string | null {
  if ('reason' in record) return record.reason;
  return 'note' in record ? record.note : null;
}

/** The person and the time of a step. A sample may be recorded later than it was collected, and by somebody else. */
export const whoAndWhen = (record: LabTestRecord): { staffId: string; at: string } =>
  record.type === 'LabTestSampleCollected'
    ? { staffId: record.collectedBy, at: record.collectedAt }
    : { staffId: record.staffId, at: record.occurredAt };

/** One short time for each instant, in the order given: its day is written only where it differs from the one before it. */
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

/** The latest step of a read, with its time after the steps above it; null before anything was done. */
export function latestStep(
  { records }: Pick<LabTestView, 'records'>,
  since: string,
  timeZone: string,
): { words: string; time: string } | null {
  const chained = records.findLast(isInChain);
  const other = latest(records.filter(record => !isInChain(record)));
  const step = chained && !(other && Date.parse(other.occurredAt) > Date.parse(chained.occurredAt)) ? chained : other;
  if (!step) return null;
  const times = stepTimes(
    records.map(record => whoAndWhen(record).at),
    since,
    timeZone,
  );
  return { words: stepWords(step), time: times[records.indexOf(step)] ?? '' };
}

export const nameIn = ({ staffNames }: Pick<LabTestView, 'staffNames'>, staffId: string): string =>
  ownValue(staffNames, staffId) ?? NOBODY;
