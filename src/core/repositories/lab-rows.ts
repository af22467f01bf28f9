/*
 * Translates between rows of the lab tables and the objects that the application works with. For
 * each kind of row, a field list checked against the row type gives the columns to select, and a
 * function turns a selected row back into an object. Nested data, such as the patient or a list of
 * ids, is JSON text in a row. `SqliteLab` writes that text, and the functions here parse it.
 */
import type { ChainChoice, LabOrder, LabTestRecord, OrderTest, StoredPatientInvoiceHandover } from '@orvane/application';
import type { CopiedTest } from '@orvane/contracts';
import { columns, listEveryField } from './sql.ts';

export const ORDER_FIELDS = listEveryField<OrderRow>()([
  'id',
  'labId',
  'labComputerId',
  'staffId',
  'openedAt',
  'patientInvoiceId',
  'labBusinessDay',
  'patient',
]);

export const orderColumns = columns(ORDER_FIELDS, 'patient_order');

export type OrderRow = Omit<LabOrder, 'tests' | 'patient'> & { patient: string | null };

/**
 * A null patient leaves the key out altogether, so that an order saved without a patient is read
 * back without the key.
 */
export const orderOf = ({ patient, ...order }: OrderRow, tests: OrderTest[]): LabOrder => ({
  ...order,
  ...(patient !== null && { patient: JSON.parse(patient) }),
  tests,
});

export const TEST_FIELDS = listEveryField<TestRow>()([
  'id',
  'orderId',
  'position',
  'patientInvoiceItemId',
  'priority',
  'testId',
  'content',
  'sourceId',
  'listPricePaise',
]);

export const testColumns = columns(TEST_FIELDS, 'lab_test');

export type TestRow = Omit<OrderTest, 'content' | 'listPricePaise'> & {
  orderId: string;
  /**
   * The index of the test in its order. Reading sorts by it, because ids say nothing about the
   * sequence.
   */
  position: number;
  /**
   * Repeats `content.testId` in a column of its own, so that a query can filter by it without
   * parsing the JSON.
   */
  testId: string;
  content: string;
  listPricePaise: number | null;
};

/**
 * Only null drops the price, so a price of 0 survives. Don't pass this function directly to `map`:
 * the index would arrive as `content` and replace the parsed JSON.
 */
export const testOf = (row: TestRow, content: CopiedTest = JSON.parse(row.content)): OrderTest => ({
  id: row.id,
  patientInvoiceItemId: row.patientInvoiceItemId,
  priority: row.priority,
  content,
  sourceId: row.sourceId,
  ...(row.listPricePaise !== null && { listPricePaise: row.listPricePaise }),
});

/** One record in the log of a test. `body` is its data as JSON, the same as the payload sent to the server. */
export interface RecordRow {
  id: string;
  staffId: string;
  occurredAt: string;
  body: string;
}

export const RECORD_FIELDS = listEveryField<RecordRow>()(['id', 'staffId', 'occurredAt', 'body']);

export const recordColumns = columns(RECORD_FIELDS, 'lab_test_log');

/**
 * The columns are spread last, so they win over a key of the same name in the body. `labTestId`
 * and `type` aren't among the selected columns and have to come from the body.
 */
export const recordOf = ({ body, ...made }: RecordRow): LabTestRecord => ({ ...JSON.parse(body), ...made });

export const CHOICE_FIELDS = listEveryField<ChoiceRow>()([
  'id',
  'labTestId',
  'chosenHeadId',
  'supersededHeadIds',
  'staffId',
  'chosenAt',
]);

export const choiceColumns = columns(CHOICE_FIELDS, 'lab_test_chain_choice');

/**
 * The ids are a JSON array in the row, such as '["y"]'.
 */
export type ChoiceRow = Omit<ChainChoice, 'supersededHeadIds'> & { supersededHeadIds: string };

export const choiceOf = (row: ChoiceRow): ChainChoice => ({ ...row, supersededHeadIds: JSON.parse(row.supersededHeadIds) });

export const HANDOVER_FIELDS = listEveryField<HandoverRow>()(['id', 'patientInvoiceId', 'staffId', 'occurredAt', 'body']);

export const handoverColumns = columns(HANDOVER_FIELDS, 'patient_invoice_handover');

export interface HandoverRow extends RecordRow {
  patientInvoiceId: string;
}

export const handoverOf = ({ body, ...made }: HandoverRow): StoredPatientInvoiceHandover => ({ ...JSON.parse(body), ...made });
