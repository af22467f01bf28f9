/*
 * Stores patient invoices in SQLite together with their items and money events, and lists them
 * newest first. Saving splits an invoice into one invoice row and a row for each item, and reading
 * puts them together again. Payments and cancellations are added later as event rows, so the
 * balance is worked out from the events. A list of due invoices takes two steps: SQL picks the
 * candidates cheaply, then `isMoneyDue` decides on each candidate from its events.
 */
import {
  hasBalanceDue,
  type MoneyRecord,
  type PatientInvoiceListQuery,
  type PatientInvoiceStore,
  type StoredPatientInvoice,
  stateOf,
} from '@orvane/application';
import { readDayNumber, searchForm } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import {
  createMoneyRow,
  INVOICE_FIELDS,
  type InvoiceRow,
  ITEM_FIELDS,
  type ItemRow,
  invoiceColumns,
  invoiceOf,
  itemColumns,
  itemOf,
  MONEY_FIELDS,
  type MoneyRow,
  moneyColumns,
  moneyRecordOf,
} from './patient-invoice-rows.ts';
import { type DigitPatterns, digitPatterns, PHONE_HAS_DIGITS } from './phone-search.ts';
import { containsPattern, insertInto } from './sql.ts';
import { HAS_WHOLE_NAME, WholeNames } from './whole-name.ts';

/**
 * Invoices placed at the same moment are ordered by rowid, the one stored later first, so their
 * order doesn't change between calls.
 */
const NEWEST_FIRST = 'ORDER BY placed_at DESC, patient_invoice.rowid DESC';

// The index `patient_invoice_search` contains every column that the search compares. So SQLite reads full rows only for matching
// invoices.
const SEARCHED = 'patient_invoice INDEXED BY patient_invoice_search WHERE';

// A search for `R1-7` must find the invoice `R1-081126-1432-007`, so code and sequence are compared separately.
const MATCHING = `(
  number LIKE :text ESCAPE '\\'
  OR patient_id IN (
    SELECT id FROM patient WHERE search_name LIKE :name ESCAPE '\\' OR phone LIKE :text ESCAPE '\\' OR ${PHONE_HAS_DIGITS}
    UNION ALL SELECT id FROM patient WHERE ${HAS_WHOLE_NAME})
  OR (number LIKE :code || '-______-____-%' AND CAST(substr(number, length(:code) + 14) AS INTEGER) = :sequence))`;

/**
 * Without `coalesce`, the sum for an invoice with no payments would be NULL. A comparison with
 * NULL is never true, so wholly unpaid invoices would drop out of the due list.
 */
const PAID = `(
  SELECT coalesce(sum(amount_paise), 0) FROM patient_invoice_event
  WHERE patient_invoice_id = patient_invoice.id AND type = 'PatientPaymentTaken'
)`;

// Excludes most paid invoices quickly; the exact balance is calculated later. A discount may still need approval, and if it is
// refused, the patient owes the full price. So payments are compared with the price without discount.
const MAY_OWE = `client_pays = 0 AND ${PAID}
  < iif(discount_paise = 0, total_paise, gross_paise + service_charge_paise + gross_paise * tax_rate_bp / 10000 + 1)`;

// Also keeps the invoices on which the lab may owe the patient a refund: cancelled ones, and those paid above their total.
const MAY_OWE_OR_REFUND = `client_pays = 0 AND (
  discount_paise != 0 OR ${PAID} != total_paise
  OR id IN (SELECT patient_invoice_id FROM patient_invoice_event WHERE type = 'PatientInvoiceCancelled'))`;

/**
 * `code` and `sequence` are null if the text doesn't read as a short invoice number. Comparing
 * with them then gives NULL, so that branch of `MATCHING` finds nothing.
 */
interface Search extends DigitPatterns {
  text: string;
  name: string;
  called: string;
  code: string | null;
  sequence: number | null;
}

export class SqlitePatientInvoices implements PatientInvoiceStore {
  readonly #insertInvoice;
  readonly #insertItem;
  readonly #insertEvent;
  readonly #find;
  readonly #items;
  readonly #events;
  readonly #all;
  readonly #owing;
  readonly #owingOrRefund;
  readonly #wholeNames: WholeNames;

  constructor(db: Database) {
    this.#wholeNames = new WholeNames(db);
    this.#insertInvoice = db.prepare<[InvoiceRow]>(insertInto('patient_invoice', INVOICE_FIELDS));
    this.#insertItem = db.prepare<[ItemRow]>(insertInto('patient_invoice_item', ITEM_FIELDS));
    this.#insertEvent = db.prepare<[MoneyRow]>(insertInto('patient_invoice_event', MONEY_FIELDS));
    this.#find = db.prepare<[string], InvoiceRow>(`SELECT ${invoiceColumns} FROM patient_invoice WHERE id = ?`);
    this.#items = db.prepare<[string], ItemRow>(
      `SELECT ${itemColumns} FROM patient_invoice_item WHERE patient_invoice_id = ? ORDER BY position`,
    );
    this.#events = db.prepare<[string], MoneyRow>(
      `SELECT ${moneyColumns} FROM patient_invoice_event WHERE patient_invoice_id = ? ORDER BY occurred_at, rowid`,
    );
    // SQLite refuses to prepare a query if its `INDEXED BY` index doesn't exist or can't be used,
    // so the index must be in place before this constructor runs.
    const searched = `SELECT ${invoiceColumns} FROM ${SEARCHED}`;
    this.#all = {
      newest: db.prepare<[], InvoiceRow>(`SELECT ${invoiceColumns} FROM patient_invoice ${NEWEST_FIRST}`),
      matching: db.prepare<[Search], InvoiceRow>(`${searched} ${MATCHING} ${NEWEST_FIRST}`),
    };
    // `MATCHING` is a chain of ORs. Its outer brackets make the added `AND` apply to all of it,
    // not just to the last branch.
    const among = (condition: string) => ({
      newest: db.prepare<[], InvoiceRow>(`${searched} ${condition} ${NEWEST_FIRST}`),
      matching: db.prepare<[Search], InvoiceRow>(`${searched} ${MATCHING} AND ${condition} ${NEWEST_FIRST}`),
    });
    // With a discount, a gross price of 10000, no service charge and a tax rate of 500, the bound
    // is 10000 + 500 + 1 = 10501. An invoice with 10500 paid is still a candidate, and
    // `isMoneyDue` decides. The extra 1 leaves room for rounding of the tax.
    this.#owing = among(MAY_OWE);
    this.#owingOrRefund = among(MAY_OWE_OR_REFUND);
  }

  /**
   * The driver can't bind booleans, so `clientPays` becomes 1 or 0. A null discount stays null
   * instead of becoming the JSON text `null`.
   */
  savePatientInvoice(invoice: StoredPatientInvoice): void {
    const { items, ...fields } = invoice;
    this.#insertInvoice.run({
      ...fields,
      tags: JSON.stringify(fields.tags),
      discount: fields.discount && JSON.stringify(fields.discount),
      clientPays: fields.clientPays ? 1 : 0,
    });
    // The index in the array is stored as `position`, because `#items` sorts by it to return the
    // items in their original order.
    for (const [position, item] of items.entries()) {
      this.#insertItem.run({ ...item, patientInvoiceId: invoice.id, position, tags: JSON.stringify(item.tags) });
    }
  }

  findPatientInvoice(id: string): StoredPatientInvoice | null {
    const row = this.#find.get(id);
    return row ? this.#whole(row) : null;
  }

  addPatientInvoiceEvent(record: MoneyRecord): void {
    this.#insertEvent.run(createMoneyRow(record));
  }

  events(patientInvoiceId: string): MoneyRecord[] {
    return this.#events.all(patientInvoiceId).map(moneyRecordOf);
  }

  /**
   * The limit is counted here and not in SQL, because `isMoneyDue` may still reject candidates,
   * and a SQL `LIMIT` would then make the list too short. `withRefundsDue` has no effect without
   * `dueOnly`.
   */
  list({ search, dueOnly, withRefundsDue = false, limit }: PatientInvoiceListQuery): StoredPatientInvoice[] {
    const typed = search?.trim();
    const due = withRefundsDue ? this.#owingOrRefund : this.#owing;
    const { newest, matching } = dueOnly ? due : this.#all;
    const listed: StoredPatientInvoice[] = [];
    // Invoices are read one by one until the list is full, so that a long history isn't read completely.
    for (const row of typed ? matching.iterate(this.#searchOf(typed)) : newest.iterate()) {
      const invoice = this.#whole(row);
      if (!dueOnly || isMoneyDue(invoice, this.events(invoice.id), withRefundsDue)) listed.push(invoice);
      if (listed.length === limit) break;
    }
    return listed;
  }

  #whole(row: InvoiceRow): StoredPatientInvoice {
    return invoiceOf(row, this.#items.all(row.id).map(itemOf));
  }

  /**
   * For code `R1` and sequence 7, the number `R1-081126-1432-007` fits the pattern, and the text
   * from character 2 + 14 = 16 is `007`, which the cast turns into 7.
   */
  #searchOf(typed: string): Search {
    const dayNumber = readDayNumber(typed);
    return {
      text: containsPattern(typed),
      name: containsPattern(searchForm(typed)),
      called: JSON.stringify(this.#wholeNames.otherSpellings(typed)),
      ...digitPatterns(typed),
      code: dayNumber?.code ?? null,
      sequence: dayNumber?.sequence ?? null,
    };
  }
}

function isMoneyDue(invoice: StoredPatientInvoice, records: readonly MoneyRecord[], withRefundsDue: boolean): boolean {
  return hasBalanceDue(invoice, records) || (withRefundsDue && stateOf(invoice, records).refundDuePaise > 0);
}
