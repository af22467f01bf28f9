/*
 * Answers the questions of the laboratory's screens from the local database. For most lists, a
 * query or `findEarlierOpenInvoices` chooses the invoices, the shared `WorkInvoiceLoader` loads
 * their orders and records, and functions from the application package turn these inputs into
 * rows. The rules for stages, balances and filters are therefore not in the SQL here. The
 * statements are prepared once, in the constructor, and reused by each call.
 */
import {
  type DayQuery,
  type FoundPatientInvoice,
  type HistoryPage,
  type LabListReads,
  type PatientHistory,
  patientHistoryOf,
  type ReadAt,
  type RunTest,
  runRows,
  sourceDay,
  type WorkInvoiceInput,
  type WorkInvoiceLine,
  type WorklistQuery,
  type WorklistTest,
  workInvoice,
  workingClients,
  worklistRows,
} from '@orvane/application';
import type { SourceDayAnswer } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { directoryNames } from './directory.ts';
import { RESULTS_ONLY_ON_SERVER } from './earlier-results.ts';
import { InvoiceSearch } from './invoice-search.ts';
import { missingBefore } from './local-state.ts';
import { findEarlierOpenInvoices } from './open-band.ts';
import { SqlitePatients } from './patients.ts';
import { readLocalReportSetup } from './snapshots.ts';
import { mayHaveUnknownVisits } from './unknown-visits.ts';
import { WorkInvoiceLoader } from './work-invoice-loader.ts';

/**
 * Reads the laboratory's lists of invoices and tests, and marks finished invoices as closed. Call the methods through
 * `queuedLabLists`, which runs each call in its own transaction.
 */
export class SqliteLabLists implements LabListReads {
  readonly #db: Database;
  readonly #inputs: WorkInvoiceLoader;
  readonly #patients: SqlitePatients;
  readonly #ofDay;
  readonly #ofPatient;
  readonly #patientOf;
  readonly #search: InvoiceSearch;
  readonly #earliestOnServer;
  readonly #removedVisits;

  constructor(db: Database) {
    this.#db = db;
    this.#inputs = new WorkInvoiceLoader(db);
    this.#patients = new SqlitePatients(db);
    // The query sets no order. `page` keeps the order in which the loader returns the invoices, so
    // the order of billing depends on the loader.
    this.#ofDay = db.prepare<[string], string>('SELECT id FROM patient_invoice WHERE lab_business_day = ?').pluck();
    this.#ofPatient = db.prepare<[string], string>('SELECT id FROM patient_invoice WHERE patient_id = ?').pluck();
    this.#patientOf = db.prepare<[string], string>('SELECT patient_id FROM patient_invoice WHERE id = ?').pluck();
    this.#search = new InvoiceSearch(db);
    // `min` without GROUP BY returns one row even if nothing matches, so a patient without such
    // results gives null and not undefined.
    this.#earliestOnServer = db
      .prepare<[string], string | null>(`SELECT min(placed_at) FROM ${RESULTS_ONLY_ON_SERVER} WHERE patient_id = ?`)
      .pluck();
    this.#removedVisits = db.prepare<[string], { firstDay: string; lastDay: string }>(
      'SELECT first_day AS firstDay, last_day AS lastDay FROM patient_removed_visits WHERE patient_id = ?',
    );
  }

  missingBefore(): string | null {
    return missingBefore(this.#db);
  }

  page({ labBusinessDay, patientInvoiceIds, ...at }: DayQuery): WorkInvoiceLine[] {
    const ofDay = this.#ofDay.all(labBusinessDay);
    // Ids of other days are dropped without an error. Undefined ids mean the whole day, but an
    // empty array gives an empty list.
    const wanted = patientInvoiceIds ? ofDay.filter(id => patientInvoiceIds.includes(id)) : ofDay;
    return this.#inputs.load(wanted).map(input => workInvoice(input, at));
  }

  openWorkInvoices({ beforeDay, ...at }: ReadAt & { beforeDay: string }): WorkInvoiceLine[] {
    // The invoices are found oldest first, and the list shows the newest first. `map` has made a
    // new array, so `reverse` doesn't change the one that was found.
    return findEarlierOpenInvoices(this.#db, beforeDay, this.#inputs)
      .map(input => workInvoice(input, at))
      .reverse();
  }

  worklist(query: WorklistQuery): WorklistTest[] {
    const working = this.#working(query.labBusinessDay);
    // Collects the authors of all records first, so that one call gets all the names.
    const authors = working.flatMap(input => input.records.map(record => record.staffId));
    return worklistRows(working, query, directoryNames(this.#db, authors));
  }

  run({ testId, labBusinessDay }: { testId: string; labBusinessDay: string }): RunTest[] {
    return runRows(this.#working(labBusinessDay), testId, labBusinessDay);
  }

  sourceDay(labBusinessDay: string): SourceDayAnswer {
    // Uses only the invoices of the day itself, unlike `worklist` and `run`, which add open ones
    // of earlier days.
    return sourceDay(this.#inputsOfDay(labBusinessDay), labBusinessDay, readLocalReportSetup(this.#db));
  }

  findPatientInvoices({ query, limit }: { query: string; limit: number }): FoundPatientInvoice[] {
    return this.#search.find(query, limit);
  }

  patientHistory({ patientInvoiceId, ...page }: HistoryPage & { patientInvoiceId: string }): PatientHistory | null {
    const patientId = this.#patientOf.get(patientInvoiceId);
    // An invoice that isn't stored gives null here, before any history is read.
    return patientId === undefined ? null : this.#history(patientId, patientInvoiceId, page);
  }

  patientRecord({ patientId, ...page }: HistoryPage & { patientId: string }): PatientHistory | null {
    // No invoice is open in this view, so the history lists all of them, including the newest.
    return this.#history(patientId, null, page);
  }

  #history(patientId: string, openId: string | null, page: HistoryPage): PatientHistory | null {
    const patient = this.#patients.findById(patientId);
    // Loads all invoices of the patient and not just one page, because the number of visits and
    // the total cover the whole history.
    const inputs = this.#inputs.load(this.#ofPatient.all(patientId));
    // A patient who isn't stored can still have invoices here, and these give a history with a
    // null patient.
    if (!patient && inputs.length === 0) return null;
    return patientHistoryOf(patient, inputs, openId, page, {
      earliestPlacedAt: this.#earliestOnServer.get(patientId) ?? null,
      removed: this.#removedVisits.get(patientId) ?? null,
      mayHaveUnknownVisits: mayHaveUnknownVisits(this.#db, patientId),
    });
  }

  #inputsOfDay(day: string): WorkInvoiceInput[] {
    return this.#inputs.load(this.#ofDay.all(day));
  }

  /** The invoices that the lab works on that day: the day's own, and open ones of earlier days. */
  #working(day: string): WorkInvoiceInput[] {
    // For 2026-11-09, an uncollected invoice of that day is included, and so is one of 2026-11-08
    // that is still open.
    return workingClients([...this.#inputsOfDay(day), ...findEarlierOpenInvoices(this.#db, day, this.#inputs)], day);
  }
}
