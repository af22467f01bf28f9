/*
 * Builds one input object per invoice from the invoice's own rows and the rows linked to it:
 * items, events, patient, orders, tests, test logs, chain choices and handovers. `load` passes all
 * ids to each prepared statement at once, groups the rows in maps by invoice, order or test, and
 * then puts the objects together from these maps without further queries. The test ids come from
 * the tests just read, so logs and choices can only be read after them. The setups are read once
 * per load and shared by all results. Parsed test copies are kept between loads.
 */
import { heldPatient, type OrderTest, patientNotHeld, type WorkInvoiceInput, withDoctorName } from '@orvane/application';
import type { CopiedTest } from '@orvane/contracts';
import { byInstant, byPatientInvoice } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { namesById } from './finance-rows.ts';
import {
  type ChoiceRow,
  choiceColumns,
  choiceOf,
  type HandoverRow,
  handoverColumns,
  handoverOf,
  type OrderRow,
  orderColumns,
  orderOf,
  type RecordRow,
  recordColumns,
  recordOf,
  type TestRow,
  testColumns,
  testOf,
} from './lab-rows.ts';
import {
  type InvoiceRow,
  type ItemRow,
  invoiceColumns,
  invoiceOf,
  itemColumns,
  itemOf,
  type MoneyRow,
  moneyColumns,
  moneyRecordOf,
} from './patient-invoice-rows.ts';
import { type PatientRow, patientColumns, patientOf } from './patients.ts';
import { readLocalInvoicingSetup, readLocalReportSetup } from './snapshots.ts';

/**
 * The ids are bound as one JSON array, so the same prepared statement serves any number of them.
 * An empty array matches no rows.
 */
const THESE = '(SELECT value FROM json_each(?))';

/** Loads invoices with everything their lines are worked out from, in nine statements however many they are. */
export class WorkInvoiceInputs {
  /**
   * Kept because the local setups are read afresh on each load.
   */
  readonly #db: Database;
  readonly #invoices;
  readonly #items;
  readonly #money;
  readonly #patients;
  readonly #orders;
  readonly #tests;
  readonly #records;
  readonly #choices;
  readonly #handovers;
  /**
   * The last copy read of each catalog test. Orders hold the same few copies again and again, and reading one costs more
   * than comparing its text. Nobody changes what a read gives.
   */
  readonly #copies = new Map<string, { text: string; copy: CopiedTest }>();

  constructor(db: Database) {
    this.#db = db;
    // The rowid order matters for invoices billed at the same instant: the later sort is stable
    // and leaves them as they come from here.
    this.#invoices = db.prepare<[string], InvoiceRow>(
      `SELECT ${invoiceColumns} FROM patient_invoice WHERE id IN ${THESE} ORDER BY rowid`,
    );
    this.#items = db.prepare<[string], ItemRow>(
      `SELECT ${itemColumns} FROM patient_invoice_item WHERE patient_invoice_id IN ${THESE} ORDER BY patient_invoice_id, position`,
    );
    this.#money = db.prepare<[string], MoneyRow>(
      `SELECT ${moneyColumns} FROM patient_invoice_event WHERE patient_invoice_id IN ${THESE} ORDER BY occurred_at, rowid`,
    );
    // A patient with several of the invoices is read only once.
    this.#patients = db.prepare<[string], PatientRow>(
      `SELECT ${patientColumns} FROM patient WHERE id IN (SELECT patient_id FROM patient_invoice WHERE id IN ${THESE})`,
    );
    // `julianday` compares instants and not text. An order opened at 10:00+02:00 (08:00 UTC) comes
    // before one opened at 09:00Z, although its text sorts after it. The id decides between equal
    // times.
    this.#orders = db.prepare<[string], OrderRow>(
      `SELECT ${orderColumns} FROM patient_order WHERE patient_invoice_id IN ${THESE} ORDER BY julianday(opened_at), id`,
    );
    this.#tests = db.prepare<[string], TestRow>(
      `SELECT ${testColumns} FROM lab_test
       WHERE order_id IN (SELECT id FROM patient_order WHERE patient_invoice_id IN ${THESE}) ORDER BY order_id, position`,
    );
    // `labTestId` is selected in addition to the usual columns, because `load` groups the log rows
    // by it.
    this.#records = db.prepare<[string], RecordRow & { labTestId: string }>(
      `SELECT ${recordColumns}, lab_test_id AS labTestId FROM lab_test_log WHERE lab_test_id IN ${THESE} ORDER BY rowid`,
    );
    this.#choices = db.prepare<[string], ChoiceRow>(
      `SELECT ${choiceColumns} FROM lab_test_chain_choice WHERE lab_test_id IN ${THESE} ORDER BY rowid`,
    );
    this.#handovers = db.prepare<[string], HandoverRow>(
      `SELECT ${handoverColumns} FROM patient_invoice_handover WHERE patient_invoice_id IN ${THESE} ORDER BY rowid`,
    );
  }

  /** In billed-time order; invoices placed at the same instant as they were stored. */
  load(patientInvoiceIds: readonly string[]): WorkInvoiceInput[] {
    if (patientInvoiceIds.length === 0) return [];
    const ids = JSON.stringify(patientInvoiceIds);
    const items = byPatientInvoice(this.#items.all(ids));
    const money = byPatientInvoice(this.#money.all(ids));
    const patients = new Map(this.#patients.all(ids).map(row => [row.id, patientOf(row)]));
    const orders = byPatientInvoice(this.#orders.all(ids));
    const tests = this.#testsByOrder(ids);
    // Without any tests this is "[]", and the two statements below return nothing.
    const testIds = JSON.stringify([...tests.values()].flatMap(ofOrder => ofOrder.map(({ id }) => id)));
    // Grouping keeps the row order, so the entries of each test stay in rowid order.
    const records = Map.groupBy(this.#records.all(testIds), record => record.labTestId);
    const choices = Map.groupBy(this.#choices.all(testIds), choice => choice.labTestId);
    const handovers = byPatientInvoice(this.#handovers.all(ids));
    const setup = readLocalInvoicingSetup(this.#db);
    const clients = namesById(setup?.clients);
    const sourceSetup = readLocalReportSetup(this.#db);

    // Starts from the stored rows and not from the requested ids. An id without an invoice is
    // therefore left out, and an id given twice yields one result.
    return this.#invoices
      .all(ids)
      .map((row): WorkInvoiceInput => {
        // May be undefined if no patient row exists. The result then holds a placeholder made from
        // the patient id, so the invoice is still listed.
        const patient = patients.get(row.patientId);
        // Follows the orders by opening time and their tests by position. The records and choices
        // below are thus sorted by test first, and by rowid only within a test.
        const testRows = (orders.get(row.id) ?? []).flatMap(order => tests.get(order.id) ?? []);
        return {
          patientInvoice: withDoctorName(invoiceOf(row, (items.get(row.id) ?? []).map(itemOf)), setup),
          patientInvoiceEvents: (money.get(row.id) ?? []).map(moneyRecordOf),
          patient: patient ? heldPatient(patient, row.labBusinessDay) : patientNotHeld(row.patientId),
          orders: (orders.get(row.id) ?? []).map(order => orderOf(order, tests.get(order.id) ?? [])),
          records: testRows.flatMap(test => records.get(test.id) ?? []).map(recordOf),
          chainChoices: testRows.flatMap(test => choices.get(test.id) ?? []).map(choiceOf),
          patientInvoiceHandovers: (handovers.get(row.id) ?? []).map(handoverOf),
          clientName: (row.clientId && clients.get(row.clientId)) ?? null,
          sourceSetup,
        };
      })
      .sort(byInstant(input => input.patientInvoice.placedAt));
  }

  /**
   * Takes invoice ids, not order ids. An order without tests gets no entry, so callers fall back
   * to an empty list.
   */
  #testsByOrder(ids: string): Map<string, OrderTest[]> {
    const byOrder = new Map<string, OrderTest[]>();
    for (const row of this.#tests.all(ids)) {
      const test = testOf(row, this.#copyOf(row));
      const ofOrder = byOrder.get(row.orderId);
      if (ofOrder) ofOrder.push(test);
      else byOrder.set(row.orderId, [test]);
    }
    return byOrder;
  }

  /**
   * Parses the text only if it differs from the last one read for this test. For the texts X, X,
   * Y, X of one test, it parses three times, since only the latest is kept. Equal texts share one
   * object, so a change to it would show up in other orders and later loads. If parsing throws,
   * the previous entry stays.
   */
  #copyOf({ testId, content }: TestRow): CopiedTest {
    const read = this.#copies.get(testId);
    if (read?.text === content) return read.copy;
    const copy: CopiedTest = JSON.parse(content);
    this.#copies.set(testId, { text: content, copy });
    return copy;
  }
}
