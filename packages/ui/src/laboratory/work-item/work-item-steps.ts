// The steps of the work on an invoice, such as entering results. An open step is usually shown instead of the invoice.
import type { LineTest, WorkInvoiceLine } from '@orvane/application';

export type WorkItemStep =
  | {
      kind: 'enter';
      labTestIds: string[];
      /** The lab test that gets the focus first. */
      startAt?: string;
    }
  /**
   * The step in which the user types the results of one catalog test for several patients. It uses the whole width of the screen.
   */
  | { kind: 'run'; testId: string }
  | { kind: 'revise'; labTestId: string }
  | {
      kind: 'collect';
      /** Set if the user wants to reject a sample or undo a collection. */
      start?: 'reject' | undefined;
      /** Only the samples of these tests are ticked at first. */
      chosenTestIds?: string[];
    }
  | {
      kind: 'report';
      start: 'print' | 'whatsapp';
      /** Set if the report belongs to an older invoice of the same patient, and not to the invoice on the screen. */
      earlier?: EarlierInvoice;
    };

type EarlierInvoice = { id: string; number: string };

/** The task that opens at once when the user opens an invoice from a list. */
export type WorkItemStart = 'collect' | 'print' | 'whatsapp';

/** The tests that wait for values, including those at an outside lab. */
export const toEnter = ({ tests }: Pick<WorkInvoiceLine, 'tests'>): LineTest[] =>
  tests.filter(({ stage, split }) => !split && (stage === 'collected' || stage === 'in-progress'));

/**
 * Creates the step in which the user types results. It contains all tests of the invoice that wait for results. If `startAt` is
 * given, that test is included even if it doesn't wait for results.
 */
export function enterStep(line: Pick<WorkInvoiceLine, 'tests'>, startAt?: string): WorkItemStep {
  const ids = toEnter(line).map(({ labTestId }) => labTestId);
  if (startAt === undefined) return { kind: 'enter', labTestIds: ids };
  return { kind: 'enter', labTestIds: ids.includes(startAt) ? ids : [...ids, startAt], startAt };
}

type Opening = {
  start?: WorkItemStart | undefined;
  startTestId?: string | undefined;
  powers: { enters: boolean; collects: boolean; prints: boolean };
};

/**
 * Returns the task with which an invoice opens, such as collecting samples or printing the report. Null opens the invoice itself.
 */
export function chooseOpeningStep(
  line: Pick<WorkInvoiceLine, 'tests' | 'cancelled'>,
  { start, startTestId, powers }: Opening,
): WorkItemStep | null {
  if (start === 'collect') return powers.collects ? { kind: 'collect' } : null;
  if (start) return powers.prints ? { kind: 'report', start } : null;
  const canEnter = powers.enters && !line.cancelled && toEnter(line).some(({ labTestId }) => labTestId === startTestId);
  return canEnter ? enterStep(line, startTestId) : null;
}
