import type { LabTestView, WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

/** The tests of an invoice. The key is the lab test id. A test that couldn't be read is missing. */
export type TestViews = ReadonlyMap<string, LabTestView>;

const NONE: TestViews = new Map();

/** Loads all tests of the invoice `line`, and reloads them when `line` changes. Loads nothing while `isShown` is false. */
export function useTestViews(
  api: Pick<Bridge, 'test'>,
  line: WorkInvoiceLine,
  isShown: boolean,
): {
  views: TestViews;
  /** True once every request has ended, even if it was refused. */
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
