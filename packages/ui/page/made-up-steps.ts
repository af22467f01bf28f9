// Creates invoices whose tests have a history, such as when samples were collected and results released.
import type { LabTestRecord, LabTestView, LineTest, MarkedResult, WorkInvoiceLine } from '@orvane/application';
import type { Mark } from '@orvane/contracts';
import { copiedTest, labTestView, parameter, result } from './made-up-bench.ts';
import { at, invoiceLine } from './made-up-invoices.ts';
import { STAFF } from './made-up-lab.ts';

const [MANAGER, , TECHNICIAN] = STAFF;

type Chained = Exclude<LabTestRecord['type'], 'LabTestSloBreachReasonAdded' | 'LabTestClaimed' | 'LabTestSourceChanged'>;

/** A record of something done with a test at this time, by the technician. */
export function step(type: Chained, time: string, change: Record<string, unknown> = {}): LabTestRecord {
  const occurredAt = at(time);
  return {
    id: `${type} ${time}`,
    type,
    labTestId: '',
    labBusinessDay: '2026-11-08',
    staffId: TECHNICIAN?.id ?? '',
    occurredAt,
    after: null,
    ...(type === 'LabTestSampleCollected' && { collectedBy: TECHNICIAN?.id, collectedAt: occurredAt }),
    ...change,
  } as LabTestRecord;
}

/** A saved result with its mark, such as "high". */
export const value = (code: string, text: string, mark: Mark | null = 'normal', unit = ''): MarkedResult => ({
  ...result(code, text),
  mark,
  unit,
  released: true,
});

export type MadeUpTest = {
  test: LineTest;
  name: string;
  parameters?: readonly string[];
  records?: LabTestRecord[];
  change?: Partial<LabTestView>;
  whyLate?: string[];
};

/** Creates an invoice with these tests, and the response to `api.test` for each of them. */
export function invoiceOf(
  number: number,
  tests: readonly MadeUpTest[],
  change: Partial<WorkInvoiceLine> = {},
): { line: WorkInvoiceLine; views: LabTestView[] } {
  const line = invoiceLine(number, { tests: tests.map(({ test }) => test), ...change });
  // The invoice's items must contain the same test objects as its line.
  const items = line.items.map((item, index) => ({
    ...item,
    name: tests[index]?.name ?? item.name,
    tests: line.tests.slice(index, index + 1),
  }));
  const views = tests.map(({ test, name, parameters, records = [], whyLate = [], change = {} }, index) => {
    const values = test.results ?? [];
    const codes = parameters ?? values.map(({ code }) => code);
    const content = copiedTest(
      test.shortCode,
      name,
      codes.map(code => parameter(code, code)),
      { sampleType: test.sampleType },
    );
    const collected = records.filter(record => record.type === 'LabTestSampleCollected');
    return labTestView(number, content, {
      labTestId: line.tests[index]?.labTestId ?? '',
      records,
      recordIds: records.map(({ id }) => id),
      staffNames: Object.fromEntries([MANAGER, TECHNICIAN].map(person => [person?.id, person?.name])),
      state: {
        stage: test.stage,
        results: values,
        sloBreachReasons: whyLate,
        collections: collected.map(({ collectedAt, collectedBy }) => ({
          collectedAt,
          collectedBy,
          rejectedAt: null,
          rejectReason: null,
        })),
      },
      ...change,
    });
  });
  return { line: { ...line, items }, views };
}
