/*
 * Reads and writes lab orders, test logs, chain choices and handovers through statements that are
 * prepared once in the constructor. Saving splits an object into columns and JSON text, and
 * reading joins them again with the functions from `lab-rows.ts`. The current state of a test
 * isn't stored: `previousResult` works it out by folding the log of a test together with its
 * choices. The sequence in which log rows were inserted therefore matters and is kept when
 * reading.
 */
import {
  type ChainChoice,
  foldTest,
  type LabOrder,
  type LabStore,
  type LabTestRecord,
  type PreviousResult,
  recordPayload,
  type StoredPatientInvoiceHandover,
} from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { RESULTS_ONLY_ON_SERVER } from './earlier-results.ts';
import {
  CHOICE_FIELDS,
  type ChoiceRow,
  choiceColumns,
  choiceOf,
  HANDOVER_FIELDS,
  type HandoverRow,
  handoverColumns,
  handoverOf,
  ORDER_FIELDS,
  type OrderRow,
  orderColumns,
  orderOf,
  RECORD_FIELDS,
  type RecordRow,
  recordColumns,
  recordOf,
  TEST_FIELDS,
  type TestRow,
  testColumns,
  testOf,
} from './lab-rows.ts';
import { insertInto } from './sql.ts';

type ResultRow = { value: string; unit: string | null; placedAt: string };

/**
 * Leaves the key `unit` out if there is no unit, instead of returning null.
 */
const previousOf = ({ unit, ...result }: ResultRow): PreviousResult => (unit === null ? result : { ...result, unit });

/**
 * Stores lab orders, the logs of their tests, and which reports were handed over. If two computers worked on the same test, it
 * also stores whose results the lab chose. Stored rows are never changed.
 */
export class SqliteLab implements LabStore {
  readonly #insertOrder;
  readonly #insertTest;
  readonly #insertRecord;
  readonly #insertChoice;
  readonly #insertHandover;
  readonly #orders;
  readonly #holdsOrder;
  readonly #orderOfTest;
  readonly #tests;
  readonly #records;
  readonly #choices;
  readonly #handovers;
  readonly #testsOfPatient;
  readonly #unitOf;
  readonly #earlierResult;

  constructor(db: Database) {
    this.#insertOrder = db.prepare<[OrderRow]>(insertInto('patient_order', ORDER_FIELDS));
    this.#insertTest = db.prepare<[TestRow]>(insertInto('lab_test', TEST_FIELDS));
    // `labTestId` and `type` are written as columns but aren't in `RECORD_FIELDS`, so reading
    // doesn't select them.
    this.#insertRecord = db.prepare<[RecordRow & { labTestId: string; type: string }]>(
      insertInto('lab_test_log', [...RECORD_FIELDS, 'labTestId', 'type']),
    );
    this.#insertChoice = db.prepare<[ChoiceRow]>(insertInto('lab_test_chain_choice', CHOICE_FIELDS));
    this.#insertHandover = db.prepare<[HandoverRow]>(insertInto('patient_invoice_handover', HANDOVER_FIELDS));

    // Times may have different offsets, so comparing them as text would be wrong: 14:31 at +05:30
    // is 09:01 in UTC and comes before 10:00 in UTC. The id decides between orders opened at the
    // same time.
    this.#orders = db.prepare<[string], OrderRow>(
      `SELECT ${orderColumns} FROM patient_order WHERE patient_invoice_id = ? ORDER BY julianday(opened_at), id`,
    );
    this.#holdsOrder = db.prepare<[string]>('SELECT 1 FROM patient_order WHERE id = ?');
    // For an unknown test the inner query gives NULL, which equals no id, so no row is found.
    this.#orderOfTest = db.prepare<[string], OrderRow>(
      `SELECT ${orderColumns} FROM patient_order WHERE id = (SELECT order_id FROM lab_test WHERE id = ?)`,
    );
    this.#tests = db.prepare<[string], TestRow>(`SELECT ${testColumns} FROM lab_test WHERE order_id = ? ORDER BY position`);
    // Sorts by `rowid`, which is the sequence of storing. `occurredAt` wouldn't do, because a
    // record may be stored after one that occurred later.
    this.#records = db.prepare<[string], RecordRow>(
      `SELECT ${recordColumns} FROM lab_test_log WHERE lab_test_id = ? ORDER BY rowid`,
    );
    this.#choices = db.prepare<[string], ChoiceRow>(
      `SELECT ${choiceColumns} FROM lab_test_chain_choice WHERE lab_test_id = ? ORDER BY rowid`,
    );
    this.#handovers = db.prepare<[string], HandoverRow>(
      `SELECT ${handoverColumns} FROM patient_invoice_handover WHERE patient_invoice_id = ? ORDER BY rowid`,
    );
    // The plus sign in `+t.test_id` keeps SQLite from starting with the index on `test_id`, which would find far more rows than
    // the patient has.
    this.#testsOfPatient = db.prepare<[patientId: string, testId: string], { id: string; placedAt: string }>(`
      SELECT t.id, i.placed_at AS placedAt FROM patient_invoice i
      JOIN patient_order o ON o.patient_invoice_id = i.id
      JOIN lab_test t ON t.order_id = o.id
      WHERE i.patient_id = ? AND +t.test_id = ? AND NOT EXISTS (
        SELECT 1 FROM patient_invoice_event e WHERE e.type = 'PatientInvoiceCancelled' AND e.patient_invoice_id = i.id)
      ORDER BY julianday(i.placed_at) DESC, t.rowid`);
    // `json_each` gives one row for each parameter in the content of the test, and `value` is that
    // parameter. The result is null if the parameter has no unit, and undefined if no parameter
    // has the code.
    this.#unitOf = db
      .prepare<[labTestId: string, code: string], string>(`
        SELECT value ->> 'unit' FROM lab_test, json_each(content, '$.parameters')
        WHERE lab_test.id = ? AND value ->> 'code' = ?`)
      .pluck();
    this.#earlierResult = db.prepare<[patientId: string, testId: string, code: string], ResultRow>(`
      SELECT value, unit, placed_at AS placedAt FROM ${RESULTS_ONLY_ON_SERVER}
      WHERE patient_id = ? AND test_id = lower(?) AND code = ?`);
  }

  /**
   * Opens no transaction itself. The order and its tests are stored as a whole only if the caller
   * runs this inside one.
   */
  saveOrder({ tests, patient, ...order }: LabOrder): void {
    // The driver can't bind objects or undefined, so the patient becomes JSON text or null.
    this.#insertOrder.run({ ...order, patient: patient ? JSON.stringify(patient) : null });
    for (const [position, test] of tests.entries()) {
      this.#insertTest.run({
        ...test,
        orderId: order.id,
        position,
        testId: test.content.testId,
        content: JSON.stringify(test.content),
        listPricePaise: test.listPricePaise ?? null,
      });
    }
  }

  ordersOfPatientInvoice(patientInvoiceId: string): LabOrder[] {
    return this.#orders.all(patientInvoiceId).map(row => this.#whole(row));
  }

  holdsOrder(id: string): boolean {
    return this.#holdsOrder.get(id) !== undefined;
  }

  orderOfTest(labTestId: string): LabOrder | null {
    const row = this.#orderOfTest.get(labTestId);
    return row ? this.#whole(row) : null;
  }

  /**
   * Doesn't check that the test exists, because a record may arrive before its order.
   */
  addRecord(record: LabTestRecord): void {
    const { id, staffId, occurredAt, labTestId, type } = record;
    // Columns and body together must give the whole record again, as `recordOf` joins them when
    // reading.
    this.#insertRecord.run({ id, staffId, occurredAt, labTestId, type, body: JSON.stringify(recordPayload(record)) });
  }

  records(labTestId: string): LabTestRecord[] {
    return this.#records.all(labTestId).map(recordOf);
  }

  addChainChoice(choice: ChainChoice): void {
    this.#insertChoice.run({ ...choice, supersededHeadIds: JSON.stringify(choice.supersededHeadIds) });
  }

  chainChoices(labTestId: string): ChainChoice[] {
    return this.#choices.all(labTestId).map(choiceOf);
  }

  addPatientInvoiceHandover({ id, staffId, occurredAt, ...body }: StoredPatientInvoiceHandover): void {
    // The invoice id stays in the body and is also written as a column, by which
    // `patientInvoiceHandovers` searches.
    const { patientInvoiceId } = body;
    this.#insertHandover.run({ id, patientInvoiceId, staffId, occurredAt, body: JSON.stringify(body) });
  }

  patientInvoiceHandovers(patientInvoiceId: string): StoredPatientInvoiceHandover[] {
    return this.#handovers.all(patientInvoiceId).map(handoverOf);
  }

  /**
   * Finds the patient's last usable value for one code of a test, from invoices placed strictly
   * before `placedAt`. It compares the stored tests, latest invoice first, with the one result
   * that only the server has. For example, with a stored 100 from 10:00 and a server result of 130
   * from 12:00, a limit of 13:00 gives 130, but a limit of 12:00 gives 100. Returns null if
   * neither side has a value.
   */
  previousResult(patientId: string, testId: string, code: string, placedAt: string): PreviousResult | null {
    const limit = Date.parse(placedAt);
    const row = this.#earlierResult.get(patientId, testId, code);
    // A blank value or one at or after the limit is dropped here, so the loop needs to compare
    // only the times.
    const onServer = row && row.value.trim() !== '' && Date.parse(row.placedAt) < limit ? previousOf(row) : null;

    for (const test of this.#testsOfPatient.all(patientId, testId)) {
      const testPlacedAt = Date.parse(test.placedAt);
      if (testPlacedAt >= limit) continue;
      // The tests run from late to early, so the remaining ones can't be later than the server's
      // result either. The comparison is strict: at equal times the loop goes on and prefers the
      // stored test.
      if (onServer && Date.parse(onServer.placedAt) > testPlacedAt) return onServer;
      // Uses the current value, because a revision may have corrected or withdrawn the first one.
      const newest = foldTest(this.records(test.id), this.chainChoices(test.id)).versions.at(-1);
      // A withdrawn result, a test without any version and a code that is missing all end up as an
      // empty text. The search then goes on with the next older test.
      const value = newest?.results.find(entry => entry.code === code)?.value ?? '';
      if (value.trim() === '') continue;
      // The unit comes from the content copied into this test, so it fits the value even if
      // another test uses a different unit.
      return previousOf({ value, unit: this.#unitOf.get(test.id, code) ?? null, placedAt: test.placedAt });
    }
    // Reached if no stored test has a usable value, or if those that have one were placed too
    // late.
    return onServer;
  }

  #whole(row: OrderRow): LabOrder {
    // The arrow function is needed: `map(testOf)` would pass the index as the second argument, in
    // place of the parsed content.
    const tests = this.#tests.all(row.id).map(test => testOf(test));
    return orderOf(row, tests);
  }
}
