// The texts of an invoice's row in the lab's list: the patient, the tests, the most important status, and when the results are
// due.
import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import type { Priority } from '@orvane/contracts';
import { calendarDate, localParts } from '@orvane/domain';
import type { PillTone } from '@orvane/ui-kit';
import { boardStatus, dueTime, isFinished, isInvoiceCancelled, progress } from '../../invoice-lists/board-status.ts';
import { dayUnlessToday, format24HourTime, formatReadyAt, shortDate } from '../../words/time-text.ts';
import { lateShort } from '../lab-text.ts';
import { type Claimer, lateMinutesOf } from './lab-board.ts';

type RowStatus = { text: string; tone: PillTone };

/**
 * Returns the first status that applies: cancelled, late, no lab work, revised after handover, progress in the lab, ready, handed
 * over. While a sample is to be collected, progress comes before revised.
 */
export function statusOf(line: WorkInvoiceLine, now: Date): RowStatus {
  if (isInvoiceCancelled(line)) return { text: 'Cancelled', tone: 'neutral' };
  const late = lateMinutesOf(line, now);
  if (late !== null) return { text: lateShort(late), tone: 'late' };
  const { done, total } = progress(line);
  if (total === 0) return { text: 'No lab work', tone: 'neutral' };
  const band = boardStatus(line);
  // Even if other tests are still in work, the patient has an outdated report.
  if (line.revisedSincePatientInvoiceHandover && band !== 'waiting') return { text: 'Revised', tone: 'info' };
  if (band === 'waiting' || band === 'in-the-lab') {
    const isCollected = line.tests.some(({ stage }) => stage !== 'waiting');
    return isCollected ? { text: `${done} of ${total}`, tone: 'info' } : { text: 'Not collected', tone: 'soon' };
  }
  return band === 'ready' ? { text: 'Ready', tone: 'ok' } : { text: 'Handed over', tone: 'neutral' };
}

/** Formats a time as "14:39" if it is on the same day as `now`, and as "12 Nov" on any other day. */
export function dueShort(instant: string, now: Date, timeZone: string): string {
  const at = localParts(instant, timeZone);
  return calendarDate(instant, timeZone) === calendarDate(now, timeZone) ? format24HourTime(at) : shortDate(at, now);
}

const PRIORITY_WORDS: Readonly<Record<Priority, 'STAT' | 'URGENT' | null>> = { stat: 'STAT', urgent: 'URGENT', routine: null };

export interface WorklistRowParts {
  /** The invoice's number within the day and the patient's name, such as "R1-003 Anu Thomas". */
  label: string;
  /** The day of the invoice, as in "7 Nov". Null for an invoice of today. */
  day: string | null;
  priority: 'STAT' | 'URGENT' | null;
  due: {
    short: string;
    /** The due time in full, as in "Due today, 6:00 pm". */
    full: string;
  } | null;
  /**
   * The people who work on the invoice's tests, as in "You, RM": "You" for the user, and initials for others. Empty if there are
   * none, or if the user may not see them.
   */
  claimers: string;
  /** The short codes of the tests, followed by the people who work on them. */
  detail: string;
  status: RowStatus;
}

export interface WorklistRowContext {
  now: Date;
  timeZone: string;
  /** The logged-in user's staff id. The list shows this user as "You" and other users by their initials. */
  staffId?: string;
  /** True if the user may see who works on the tests. */
  seesWork: boolean;
  claims?: readonly Claimer[] | undefined;
}

/** Digits count as initials too, so that "Bench 1" and "Bench 2" look different. */
const initials = (name: string): string =>
  name
    .trim()
    .split(/\s+/u)
    .slice(0, 2)
    .map(word => ([...word][0] ?? '').toLocaleUpperCase())
    .join('');

export function worklistRow(
  line: WorkInvoiceLine,
  { now, timeZone, staffId, seesWork, claims = [] }: WorklistRowContext,
): WorklistRowParts {
  const due = dueTime(line);
  const named = seesWork ? claims : [];
  const claimers = named.map(claimer => (claimer.staffId === staffId ? 'You' : initials(claimer.name))).join(', ');
  const codes = line.tests.map(({ shortCode }) => shortCode).join(' ');
  return {
    label: `${line.dayNumber} ${line.patient.name}`,
    day: dayUnlessToday(calendarDate(line.placedAt, timeZone), calendarDate(now, timeZone)),
    priority: PRIORITY_WORDS[line.priority],
    due: due === null ? null : { short: dueShort(due, now, timeZone), full: `Due ${formatReadyAt(due, now, timeZone)}` },
    claimers,
    detail: claimers ? `${codes} · ${claimers}` : codes,
    status: statusOf(line, now),
  };
}

const STAGE_TONES: Readonly<Partial<Record<LineTest['stage'], PillTone>>> = {
  released: 'ok',
  submitted: 'soon',
  collected: 'info',
  'in-progress': 'info',
};

export function testTone({ stage, slo }: Pick<LineTest, 'stage' | 'slo'>): PillTone {
  if (!isFinished(stage) && (slo.status === 'breached' || slo.status === 'slo-at-risk')) return 'late';
  return STAGE_TONES[stage] ?? 'neutral';
}
