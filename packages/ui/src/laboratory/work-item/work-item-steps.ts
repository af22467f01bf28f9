// The work on an open invoice that takes the place of the invoice itself, one step at a time.
import type { LineTest, WorkInvoiceLine } from '@orvane/application';

export type WorkItemStep =
  | {
      kind: 'enter';
      labTestIds: string[];
      /** Where the cursor begins. */
      startAt?: string;
    }
  /** Every patient's test of one catalog test, over the whole width. */
  | { kind: 'run'; testId: string }
  | { kind: 'revise'; labTestId: string }
  | { kind: 'collect' }
  | {
      kind: 'report';
      start: 'print' | 'whatsapp';
      /** The earlier invoice whose report it is. */
      earlier?: EarlierInvoice;
    };

type EarlierInvoice = { id: string; number: string };

/** What the list's row asks for as it opens the invoice. */
export type WorkItemStart = 'collect' | 'print' | 'whatsapp';

/** The tests that values can be typed for, those at an outlab among them. */
export const toEnter = ({ tests }: Pick<WorkInvoiceLine, 'tests'>): LineTest[] =>
  tests.filter(({ stage, split }) => !split && (stage === 'collected' || stage === 'in-progress'));

/** Entry of every test that waits for values; a test that it starts at comes along whatever its stage. */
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

/** The step that an invoice opens on; none is the invoice itself. */
export function firstStep(
  line: Pick<WorkInvoiceLine, 'tests' | 'cancelled'>,
  { start, startTestId, powers }: Opening,
): WorkItemStep | null {
  if (start === 'collect') return powers.collects ? { kind: 'collect' } : null;
  if (start) return powers.prints ? { kind: 'report', start } : null;
  const canEnter = powers.enters && !line.cancelled && toEnter(line).some(({ labTestId }) => labTestId === startTestId);
  return canEnter ? enterStep(line, startTestId) : null;
}
