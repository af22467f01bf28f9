// The progress of an invoice's billed items, in the words that the front desk tells a patient.
import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import type { LabTestStage } from '@orvane/domain';
import type { PillTone } from '@orvane/ui-kit';
import { dueTime, hasDueTimePassed, isInvoiceCancelled } from '../../invoice-lists/board-status.ts';
import { count } from '../../words/count.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatReadyAt } from '../../words/time-text.ts';
import { samplesToCollect } from '../worklist/lab-board.ts';
import { testsExceptNotDone } from './where-tests-are.ts';

type ItemProgress = { text: string; tone: PillTone };

const STAGE: Readonly<Record<LabTestStage, ItemProgress>> = {
  waiting: { text: 'Not collected', tone: 'late' },
  collected: { text: 'In the lab', tone: 'neutral' },
  'in-progress': { text: 'In the lab', tone: 'neutral' },
  submitted: { text: 'Waiting for approval', tone: 'late' },
  released: { text: 'Released', tone: 'ok' },
  'not-done': { text: 'Not done', tone: 'neutral' },
};

/** The front desk has to call the patient, so this is shown before all other states. */
export const NEW_SAMPLE_NEEDED: ItemProgress = { text: 'New sample needed', tone: 'late' };

/** Whether a sample was rejected and the new one isn't collected yet. */
export const isNewSampleNeeded = (tests: readonly LineTest[]): boolean => tests.some(({ rejectReason }) => rejectReason);

const isAtOutlab = ({ source, stage }: LineTest) =>
  source?.kind === 'outlab' && (stage === 'collected' || stage === 'in-progress');

/**
 * Describes the state of a billed item: whether a new sample is needed, the outside lab that does it, the stage that all its
 * tests share, or how many tests are released.
 */
export function itemProgress(tests: readonly LineTest[]): ItemProgress {
  const [first] = tests;
  if (!first) return { text: '—', tone: 'neutral' };
  if (isNewSampleNeeded(tests)) return NEW_SAMPLE_NEEDED;
  if (tests.length === 1 && isAtOutlab(first)) return { text: `At outlab: ${first.source?.name}`, tone: 'neutral' };
  if (tests.every(({ stage }) => stage === first.stage)) return STAGE[first.stage];
  const released = tests.filter(({ stage }) => stage === 'released').length;
  return { text: `${released} of ${tests.length} released`, tone: released > 0 ? 'late' : 'neutral' };
}

/** Sums up the work on an invoice, such as "2 tests · 0 released · 1 at an outlab" (an outside lab). */
export function summarizeInvoiceWork(line: Pick<WorkInvoiceLine, 'items' | 'tests'>): string {
  const live = testsExceptNotDone(line);
  const away = live.filter(isAtOutlab).length;
  const samples = samplesToCollect(live).length;
  return joinWithDots(
    count(line.items.length, 'test', 'tests'),
    `${live.filter(({ stage }) => stage === 'released').length} released`,
    away > 0 && `${away} at an outlab`,
    samples > 0 && `${count(samples, 'sample', 'samples')} not collected`,
  );
}

/**
 * When the patient can expect the whole report. Null if no time was promised, or while a new sample is needed: the promised time was
 * for the rejected one.
 */
export const expectedTime = (line: WorkInvoiceLine): string | null => (isNewSampleNeeded(line.tests) ? null : dueTime(line));

/** Says when the whole report is due. Null if no time is known, or if the report is ready or the invoice cancelled. */
export function reportDueText(line: WorkInvoiceLine, now: Date, timeZone: string): string | null {
  const due = expectedTime(line);
  const isPending = testsExceptNotDone(line).some(({ stage }) => stage !== 'released');
  if (!due || !isPending || isInvoiceCancelled(line)) return null;
  return `${hasDueTimePassed(line, now) ? 'Report was due' : 'Report ready by'} ${formatReadyAt(due, now, timeZone)}`;
}
