import type { LabTestView, WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

/** What was read of an invoice's tests, by lab test id; a test whose read was refused is missing. */
export type TestViews = ReadonlyMap<string, LabTestView>;

const NONE: TestViews = new Map();

/**
 * Reads every test of an invoice while `isShown`: at once, with each new line and when asked. Whoever may not see the bench's
 * work is shown what the line says of them.
 */
export function useTestViews(
  api: Pick<Bridge, 'test'>,
  line: WorkInvoiceLine,
  isShown: boolean,
): {
  views: TestViews;
  /** Every read was answered, if only by a refusal. */
  isRead: boolean;
  readAgain: () => void;
} {
  async function read(): Promise<TestViews> {
    const answers = await Promise.all(line.tests.map(({ labTestId }) => api.test(labTestId).catch(() => null)));
    return new Map(answers.flatMap(view => (view ? [[view.labTestId, view]] : [])));
  }
  const { last, readAgain } = useAnswer(isShown ? line.patientInvoiceId : null, read, line);
  return { views: last ?? NONE, isRead: last !== null, readAgain };
}
