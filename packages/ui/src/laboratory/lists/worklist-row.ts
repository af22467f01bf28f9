// An invoice as a dense row says it: who it is for, what is tested, the one status that counts now, and when it is due.
import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import type { Priority } from '@orvane/contracts';
import { calendarDate, localParts } from '@orvane/domain';
import type { PillTone } from '@orvane/ui-kit';
import { boardStatus, dueTime, isFinished, progress } from '../../front-desk/board.ts';
import { clockTime, dayAndMonth, formatReadyAt, otherDay } from '../../words/time-text.ts';
import { lateShort } from '../lab-text.ts';
import { type Claimer, lateMinutesOf } from './lab-board.ts';

type RowStatus = { text: string; tone: PillTone };

/** The first of these that applies: late, no lab work, how far the lab is, changed after it went out, ready, given. */
export function statusOf(line: WorkInvoiceLine, now: Date): RowStatus {
  const late = lateMinutesOf(line, now);
  if (late !== null) return { text: lateShort(late), tone: 'late' };
  const { done, total } = progress(line);
  if (total === 0) return { text: 'No lab work', tone: 'neutral' };
  const band = boardStatus(line);
  if (band === 'waiting' || band === 'in-the-lab') {
    const isCollected = line.tests.some(({ stage }) => stage !== 'waiting');
    return isCollected ? { text: `${done} of ${total}`, tone: 'info' } : { text: 'Not collected', tone: 'soon' };
  }
  if (line.revisedSincePatientInvoiceHandover) return { text: 'Revised', tone: 'info' };
  return band === 'ready' ? { text: 'Ready', tone: 'ok' } : { text: 'Handed over', tone: 'neutral' };
}

/** "14:39" on the lab's day of `now`, "12 Nov" on any other. */
export function dueShort(instant: string, now: Date, timeZone: string): string {
  const at = localParts(instant, timeZone);
  return calendarDate(instant, timeZone) === calendarDate(now, timeZone) ? clockTime(at) : dayAndMonth(at);
}

const PRIORITY_WORDS: Readonly<Record<Priority, 'STAT' | 'URGENT' | null>> = { stat: 'STAT', urgent: 'URGENT', routine: null };

export interface WorklistRowParts {
  /** The day number and the patient. */
  label: string;
  /** Of an invoice that isn't today's, as in "7 Nov". */
  day: string | null;
  priority: 'STAT' | 'URGENT' | null;
  due: {
    short: string;
    /** As in "Due today, 6:00 pm". */
    full: string;
  } | null;
  /** As in "You, RM"; empty when nobody is named. */
  claimers: string;
  /** The tests' codes, and the claimers. */
  detail: string;
  status: RowStatus;
}

export interface WorklistRowContext {
  now: Date;
  timeZone: string;
  /** Who is logged in, among the claimers. */
  staffId?: string;
  /** Claimers are named only to people who see the bench's work. */
  seesWork: boolean;
  claims?: readonly Claimer[] | undefined;
}

/** Digits too: two people "Bench 1" and "Bench 2" are told apart. */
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
    day: otherDay(calendarDate(line.placedAt, timeZone), calendarDate(now, timeZone)),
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

/** The tone of one test's own pill. */
export function testTone({ stage, slo }: Pick<LineTest, 'stage' | 'slo'>): PillTone {
  if (!isFinished(stage) && (slo.status === 'breached' || slo.status === 'slo-at-risk')) return 'late';
  return STAGE_TONES[stage] ?? 'neutral';
}
