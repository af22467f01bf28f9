/*
 * Builds one input object per invoice, with its patient, orders, logs, choices, handovers and the
 * names taken from the setup. Invoices with their items, and orders with their tests, go through a
 * `RecordCache`: a light query first gives the ids in the wanted order, and the cache's callback
 * reads the full records. Everything else is queried on each load and grouped by invoice or test.
 * The orders must be loaded before the logs and choices, because their tests supply the ids for
 * both. The reads are synchronous, so no other code in this process can write between them.
 */
import { addDoctorName, heldPatient, patientNotHeld, type WorkInvoiceInput } from '@orvane/application';
import type { CopiedTest } from '@orvane/contracts';
import { byInstant, byPatientInvoice, namesById } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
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
import { RecordCache } from './record-cache.ts';
import { readLocalInvoicingSetup, readLocalReportSetup } from './snapshots.ts';

/**
 * Takes a JSON array of ids as a single parameter, so each statement is prepared once for lists of
 * any length.
 */
const THESE = '(SELECT value FROM json_each(?))';

/** Loads everything that the lab's lists show about invoices. The number of queries doesn't depend on the number of invoices. */
export class WorkInvoiceLoader {
  readonly #db: Database;
  /**
   * Supplies only ids, in the order of storing. The sort in `load` is stable, so this order
   * remains for invoices with equal times.
   */
  readonly #asStored;
  readonly #invoices;
  readonly #money;
  readonly #patients;
  readonly #opened;
  readonly #orders;
  readonly #records;
  readonly #choices;
  readonly #handovers;
  /**
   * Orders store copies of catalog tests as JSON text, and these texts are often equal. This map caches the copy of each test
   * that was parsed last.
   */
  readonly #copies = new Map<string, { text: string; copy: CopiedTest }>();

  constructor(db: Database) {
    this.#db = db;
    // The statement for the full rows below has no ORDER BY, so the order has to come from here.
    this.#asStored = db.prepare<[string], { id: string }>(`SELECT id FROM patient_invoice WHERE id IN ${THESE} ORDER BY rowid`);
    const invoices = db.prepare<[string], InvoiceRow>(`SELECT ${invoiceColumns} FROM patient_invoice WHERE id IN ${THESE}`);
    const items = db.prepare<[string], ItemRow>(
      `SELECT ${itemColumns} FROM patient_invoice_item WHERE patient_invoice_id IN ${THESE} ORDER BY patient_invoice_id, position`,
    );
    // The callback builds complete invoices, items included. Names from the setup aren't part of
    // them; `load` adds those afterwards, so a renamed doctor or client doesn't need a new invoice
    // record.
    this.#invoices = new RecordCache(ids => {
      // Items arrive sorted by position within each invoice, and grouping keeps that order.
      const itemsOf = byPatientInvoice(items.all(ids));
      return invoices.all(ids).map(row => invoiceOf(row, (itemsOf.get(row.id) ?? []).map(itemOf)));
    });
    this.#money = db.prepare<[string], MoneyRow>(
      `SELECT ${moneyColumns} FROM patient_invoice_event WHERE patient_invoice_id IN ${THESE} ORDER BY occurred_at, rowid`,
    );
    this.#patients = db.prepare<[string], PatientRow>(
      `SELECT ${patientColumns} FROM patient WHERE id IN (SELECT patient_id FROM patient_invoice WHERE id IN ${THESE})`,
    );
    // Sorts by instant and not by text, so times with different offsets compare correctly:
    // 10:00+02:00 is 08:00 UTC and comes before 09:00Z. Equal times are ordered by id.
    this.#opened = db.prepare<[string], { id: string }>(
      `SELECT id FROM patient_order WHERE patient_invoice_id IN ${THESE} ORDER BY julianday(opened_at), id`,
    );
    const orders = db.prepare<[string], OrderRow>(`SELECT ${orderColumns} FROM patient_order WHERE id IN ${THESE}`);
    const tests = db.prepare<[string], TestRow>(
      `SELECT ${testColumns} FROM lab_test WHERE order_id IN ${THESE} ORDER BY order_id, position`,
    );
    // Here `ids` are order ids, not invoice ids. An order without tests gets an empty list.
    this.#orders = new RecordCache(ids => {
      const testsOf = Map.groupBy(tests.all(ids), test => test.orderId);
      return orders.all(ids).map(row =>
        orderOf(
          row,
          (testsOf.get(row.id) ?? []).map(test => testOf(test, this.#copyOf(test))),
        ),
      );
    });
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

  /**
   * Loads the invoices, sorted by the time of billing. Invoices with the same time are in the order in which they were stored.
   */
  load(patientInvoiceIds: readonly string[]): WorkInvoiceInput[] {
    // Returns before any query or setup is read.
    if (patientInvoiceIds.length === 0) return [];
    const ids = JSON.stringify(patientInvoiceIds);
    const money = byPatientInvoice(this.#money.all(ids));
    const patients = new Map(this.#patients.all(ids).map(row => [row.id, patientOf(row)]));
    // Two steps: the ids of the orders by opening time, then the orders themselves with their
    // tests.
    const orders = this.#orders.of(this.#opened.all(ids));
    const ordersOf = byPatientInvoice(orders);
    // Collects the tests of all orders, so that logs and choices take one query each. With no
    // tests it is "[]", which matches no rows.
    const testIds = JSON.stringify(orders.flatMap(({ tests }) => tests.map(({ id }) => id)));
    const records = Map.groupBy(this.#records.all(testIds), record => record.labTestId);
    const choices = Map.groupBy(this.#choices.all(testIds), choice => choice.labTestId);
    const handovers = byPatientInvoice(this.#handovers.all(ids));
    // Can be missing, so the name maps below are built with `?.` and the names then become null.
    const setup = readLocalInvoicingSetup(this.#db);
    const clients = namesById(setup?.clients);
    const channels = namesById(setup?.patientInvoiceChannels);
    const sourceSetup = readLocalReportSetup(this.#db);

    // Only ids found in the table give a result. Unknown ids are dropped, and a repeated id counts
    // once.
    return this.#invoices
      .of(this.#asStored.all(ids))
      .map((invoice): WorkInvoiceInput => {
        // Without a patient row, the result carries a substitute made from the id, and the invoice
        // stays in the list.
        const patient = patients.get(invoice.patientId);
        const ofInvoice = ordersOf.get(invoice.id) ?? [];
        // Sets the order of the records and choices below: by order, then by test position, then
        // by rowid within the test.
        const tests = ofInvoice.flatMap(order => order.tests);
        return {
          patientInvoice: addDoctorName(invoice, setup),
          patientInvoiceEvents: (money.get(invoice.id) ?? []).map(moneyRecordOf),
          patient: patient ? heldPatient(patient, invoice.labBusinessDay) : patientNotHeld(invoice.patientId),
          orders: ofInvoice,
          records: tests.flatMap(test => records.get(test.id) ?? []).map(recordOf),
          chainChoices: tests.flatMap(test => choices.get(test.id) ?? []).map(choiceOf),
          patientInvoiceHandovers: (handovers.get(invoice.id) ?? []).map(handoverOf),
          clientName: (invoice.clientId && clients.get(invoice.clientId)) ?? null,
          patientInvoiceChannelName: channels.get(invoice.patientInvoiceChannelId) ?? null,
          sourceSetup,
        };
      })
      .sort(byInstant(input => input.patientInvoice.placedAt));
  }

  /**
   * Reuses the parsed copy as long as the text is the same as last time for this test. If an order
   * holds an older text, that one replaces the entry, and the newer text is parsed again when it
   * next appears. The returned object is shared between orders and must not be changed.
   */
  #copyOf({ testId, content }: TestRow): CopiedTest {
    const read = this.#copies.get(testId);
    if (read?.text === content) return read.copy;
    const copy: CopiedTest = JSON.parse(content);
    // Reached only if parsing succeeded, so a broken text never replaces a good entry. There is at
    // most one entry per test id, however many orders are read.
    this.#copies.set(testId, { text: content, copy });
    return copy;
  }
}
