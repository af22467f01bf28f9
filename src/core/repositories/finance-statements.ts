/*
 * Reads what a collection statement needs for one period, either for one computer or for the whole
 * lab. The constructor prepares the queries, and `records` runs them with shared named parameters.
 * The invoices are read first, because their ids go as a JSON array to the queries for items and
 * money events. The rows are then turned into records, with names filled in from the setup and the
 * staff directory stored locally.
 */
import {
  collectionStatementPayments,
  collectionStatementRefunds,
  type DrawerCount,
  type DrawerRemoval,
  getInvoiceTotalsAndCancellation,
  type MoneyRecord,
  type StatementInvoice,
  type StatementRecords,
} from '@orvane/application';
import { byPatientInvoice, namesById } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { directoryNames } from './directory.ts';
import {
  COUNTS_OLDEST_FIRST,
  categoryNames,
  ENTRIES_OLDEST_FIRST,
  type EntryRow,
  personIn,
  SELECT_COUNTS,
  SELECT_ENTRIES,
  voucherEntryOf,
} from './finance-rows.ts';
import { betweenFromAndTo } from './instants.ts';
import {
  type InvoiceRow,
  type ItemRow,
  invoiceColumns,
  itemColumns,
  type MoneyRow,
  moneyColumns,
  moneyRecordOf,
} from './patient-invoice-rows.ts';
import { readLocalInvoicingSetup } from './snapshots.ts';

/**
 * The whole lab has no id here: `records` turns it into a null computer, which switches off the
 * computer filters in the queries.
 */
export type StatementScope = { kind: 'lab-computer'; labComputerId: string } | { kind: 'lab' };

interface Range {
  /** The computer for which the report is made, or null for the whole lab. */
  labComputerId: string | null;
  /**
   * Both ends belong to the period. The tests find an invoice placed exactly at `from` and a
   * payment made exactly at `to`, and a period may even have `from` equal to `to`.
   */
  from: string;
  to: string;
}

/**
 * With a null computer the first half is true for every row. The column has no table name, so a
 * query that joins two tables with a `lab_computer_id` has to spell out its own condition instead.
 */
const MADE_HERE = '(:labComputerId IS NULL OR lab_computer_id = :labComputerId)';

// Finds the invoices that were created, paid, refunded or cancelled in a period. `+type` makes SQLite search by time, which is
// faster than by type.
const INVOICES = `
  SELECT ${invoiceColumns}, patient.name AS patientName
  FROM patient_invoice LEFT JOIN patient ON patient.id = patient_invoice.patient_id
  WHERE patient_invoice.id IN (
    SELECT id FROM patient_invoice WHERE ${betweenFromAndTo('placed_at')}
    UNION
    SELECT patient_invoice_id FROM patient_invoice_event
    WHERE ${betweenFromAndTo('occurred_at')} AND (+type = 'PatientPaymentTaken' OR (+type = 'PatientRefundGiven' AND ${MADE_HERE}))
    UNION
    SELECT patient_invoice_id FROM patient_invoice_event AS cancelled
    WHERE ${betweenFromAndTo('occurred_at')} AND +type = 'PatientInvoiceCancelled' AND ${MADE_HERE} AND id = (
      SELECT id FROM patient_invoice_event
      WHERE type = 'PatientInvoiceCancelled' AND patient_invoice_id = cancelled.patient_invoice_id
      ORDER BY julianday(occurred_at), id LIMIT 1)
  )
  ORDER BY julianday(placed_at), patient_invoice.rowid`;

/**
 * The name is null if the patient of the invoice is not stored here, because the patient is added
 * with a left join.
 */
type StatementInvoiceRow = InvoiceRow & { patientName: string | null };

/** Reads the records for a collection statement, which sums up the money received and paid out. */
export class FinanceStatements {
  readonly #db: Database;
  readonly #invoices;
  readonly #items;
  readonly #moneyOfInvoices;
  readonly #refunds;
  readonly #entries;
  readonly #counts;
  readonly #removals;

  constructor(db: Database) {
    this.#db = db;
    // The computer filter covers only refunds and cancellations. Invoices placed in the period,
    // and invoices paid in it, are found whichever computer recorded them.
    this.#invoices = db.prepare<[Range], StatementInvoiceRow>(INVOICES);
    // Passing the ids as one JSON array lets the same prepared query serve any number of invoices.
    // An empty array gives no rows.
    this.#items = db.prepare<[string], ItemRow>(`
      SELECT ${itemColumns} FROM patient_invoice_item
      WHERE patient_invoice_id IN (SELECT value FROM json_each(?)) ORDER BY patient_invoice_id, position`);
    // There is no time filter here: an invoice that changed in the period brings all its events,
    // including older payments. Events with the same time stay in the order in which they were
    // stored.
    this.#moneyOfInvoices = db.prepare<[string], MoneyRow>(`
      SELECT ${moneyColumns} FROM patient_invoice_event WHERE patient_invoice_id IN (SELECT value FROM json_each(?))
      ORDER BY julianday(occurred_at), rowid`);
    // These refunds are chosen by their own time, not by the invoices found. For the whole lab, a
    // refund is left out if its invoice is not stored here; for one computer it is kept even then.
    this.#refunds = db.prepare<[Range], MoneyRow>(`
      SELECT ${moneyColumns} FROM patient_invoice_event
      WHERE ${betweenFromAndTo('occurred_at')} AND +type = 'PatientRefundGiven' AND ${MADE_HERE}
        AND (:labComputerId IS NOT NULL OR EXISTS (SELECT 1 FROM patient_invoice WHERE id = patient_invoice_id))
      ORDER BY julianday(occurred_at), id`);
    // The computer column is written with its table name because the joined void table has a
    // column of the same name. Voided entries are not filtered out; they carry their void.
    this.#entries = db.prepare<[Range], EntryRow>(
      `${SELECT_ENTRIES} WHERE ${betweenFromAndTo('recorded_at')}
         AND (:labComputerId IS NULL OR voucher_entry.lab_computer_id = :labComputerId) ${ENTRIES_OLDEST_FIRST}`,
    );
    this.#counts = db.prepare<[Range], DrawerCount>(
      `${SELECT_COUNTS} WHERE ${betweenFromAndTo('counted_at')} AND ${MADE_HERE} ${COUNTS_OLDEST_FIRST}`,
    );
    this.#removals = db.prepare<[Range], DrawerRemoval>(`
      SELECT id, lab_computer_id AS labComputerId, removed_at AS at, amount_paise AS amountPaise, note,
        ${personIn('staff_id')} AS removedBy
      FROM cash_drawer_removal WHERE ${betweenFromAndTo('removed_at')} AND ${MADE_HERE} ORDER BY julianday(removed_at), rowid`);
  }

  records(scope: StatementScope, from: string, to: string): StatementRecords {
    const range = { labComputerId: scope.kind === 'lab' ? null : scope.labComputerId, from, to };
    const rows = this.#invoices.all(range);
    const ids = JSON.stringify(rows.map(({ id }) => id));
    // Converted once and used twice: for the list of payments and for the totals of each invoice.
    const money = this.#moneyOfInvoices.all(ids).map(moneyRecordOf);
    const categories = categoryNames(this.#db);
    return {
      patientInvoices: this.#statementInvoices(rows, ids, money),
      patientPayments: collectionStatementPayments(money),
      patientRefunds: collectionStatementRefunds(this.#refunds.all(range).map(moneyRecordOf)),
      entries: this.#entries.all(range).map(row => voucherEntryOf(row, categories)),
      counts: this.#counts.all(range),
      removals: this.#removals.all(range),
    };
  }

  #statementInvoices(rows: StatementInvoiceRow[], ids: string, money: MoneyRecord[]): StatementInvoice[] {
    // The setup may not be stored yet. Names that can't be found become empty strings, so the
    // statement can still be made.
    const setup = readLocalInvoicingSetup(this.#db);
    const channels = namesById(setup?.patientInvoiceChannels);
    const clients = namesById(setup?.clients);
    const staff = directoryNames(
      this.#db,
      rows.map(({ staffId }) => staffId),
    );
    const items = byPatientInvoice(this.#items.all(ids));
    // Grouping first avoids searching the whole list for each invoice. An invoice without events
    // gets an empty list below.
    const moneyOf = byPatientInvoice(money);
    // An invoice without a client has a null client name, while a client that is not in the setup
    // gives an empty one. The order of the rows is kept.
    return rows.map(row => ({
      ...getInvoiceTotalsAndCancellation({ ...row, clientPays: row.clientPays === 1 }, moneyOf.get(row.id) ?? []),
      id: row.id,
      number: row.number,
      labBusinessDay: row.labBusinessDay,
      placedAt: row.placedAt,
      labComputerId: row.labComputerId,
      staffName: staff.get(row.staffId) ?? '',
      patientName: row.patientName ?? '',
      patientInvoiceChannelId: row.patientInvoiceChannelId,
      patientInvoiceChannelName: channels.get(row.patientInvoiceChannelId) ?? '',
      clientId: row.clientId,
      clientName: row.clientId === null ? null : (clients.get(row.clientId) ?? ''),
      patientInvoiceDoctorName: row.patientInvoiceDoctorName,
      tags: JSON.parse(row.tags),
      clientPays: row.clientPays === 1,
      serviceChargePaise: row.serviceChargePaise,
      items: (items.get(row.id) ?? []).map(({ kind, itemId, name, pricePaise }) => ({
        kind,
        itemId,
        name,
        pricePaise,
        packageTests: [],
      })),
    }));
  }
}
