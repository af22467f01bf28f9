import {
  type CatalogSnapshot,
  catalogSnapshotSchema,
  type InvoicingSetup,
  invoicingSetupSchema,
  NO_REPORT_SETUP,
  type ReportSetup,
  reportSetupSchema,
} from '@orvane/contracts';
import { isObject } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { prepareOnce } from './sql.ts';

interface Schema<Snapshot> {
  safeParse(value: unknown): { success: true; data: Snapshot } | { success: false };
}

/**
 * Stores one part of the lab's setup, such as the catalog, exactly as the server sent it. A later version of the application may
 * read fields that this version doesn't know.
 */
class HeldSnapshot<Snapshot extends { revision: string | number }> {
  readonly #table: string;
  readonly #schema: Schema<Snapshot>;
  readonly #rescue: (body: unknown) => Snapshot | null;
  // Caches the last parsed snapshot for each connection. Without this cache, every new invoice would parse the whole catalog,
  // which takes longer than storing the invoice.
  readonly #read = new WeakMap<Database, { revision: Snapshot['revision']; snapshot: Snapshot | null }>();

  /** `rescue` can return a minimal snapshot if the installed version of the application can't read the stored snapshot. */
  constructor(
    table: 'catalog_snapshot' | 'invoicing_setup_snapshot' | 'report_setup',
    schema: Schema<Snapshot>,
    rescue: (body: unknown) => Snapshot | null = () => null,
  ) {
    this.#table = table;
    this.#schema = schema;
    this.#rescue = rescue;
  }

  readonly save = (db: Database, snapshot: { revision: Snapshot['revision']; [field: string]: unknown }): void => {
    this.#read.delete(db);
    prepareOnce<[string | number, string]>(
      db,
      `INSERT INTO ${this.#table} (only_row, revision, body) VALUES (1, ?, ?)
       ON CONFLICT (only_row) DO UPDATE SET revision = excluded.revision, body = excluded.body`,
    ).run(snapshot.revision, JSON.stringify(snapshot));
  };

  readonly revision = (db: Database): Snapshot['revision'] | null =>
    prepareOnce<[], { revision: Snapshot['revision'] }>(db, `SELECT revision FROM ${this.#table}`).get()?.revision ?? null;

  /**
   * The version of the stored snapshot. Null if the snapshot is missing or unreadable, and must therefore be fetched from the
   * server.
   */
  readonly readableRevision = (db: Database): Snapshot['revision'] | null => {
    const revision = this.revision(db);
    return revision !== null && this.read(db)?.revision === revision ? revision : null;
  };

  /**
   * The stored snapshot, or null if there is none. If the application can't read it, this is the result of `rescue`, which is
   * usually null. All callers share the snapshot, so never change it.
   */
  readonly read = (db: Database): Snapshot | null => {
    const revision = this.revision(db);
    if (revision === null) return null;
    let read = this.#read.get(db);
    if (read?.revision !== revision) {
      read = { revision, snapshot: this.#parse(db) };
      this.#read.set(db, read);
    }
    return read.snapshot;
  };

  #parse(db: Database): Snapshot | null {
    const row = prepareOnce<[], { body: string }>(db, `SELECT body FROM ${this.#table}`).get();
    if (!row) return null;
    const body = parseJson(row.body);
    const parsed = this.#schema.safeParse(body);
    return parsed.success ? parsed.data : this.#rescue(body);
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined; // every schema refuses undefined
  }
}

const catalog = new HeldSnapshot<CatalogSnapshot>('catalog_snapshot', catalogSnapshotSchema);
const invoicingSetup = new HeldSnapshot<InvoicingSetup>('invoicing_setup_snapshot', invoicingSetupSchema);
// If an updated application can't read the stored report setup, manual approval stays on if it was on before. So no results are
// released without approval. The empty revision of `NO_REPORT_SETUP` makes the next sync download the setup again.
const reportSetup = new HeldSnapshot<ReportSetup>('report_setup', reportSetupSchema, body =>
  isObject(body) && body.approvalMode === 'manual' ? { ...NO_REPORT_SETUP, approvalMode: 'manual' } : null,
);

export const saveCatalog = catalog.save;
export const storedCatalogRevision = catalog.revision;
export const readableCatalogRevision = catalog.readableRevision;
export const readLocalCatalog = catalog.read;

export const saveInvoicingSetup = invoicingSetup.save;
export const storedInvoicingRevision = invoicingSetup.revision;
export const readableInvoicingRevision = invoicingSetup.readableRevision;
export const readLocalInvoicingSetup = invoicingSetup.read;

export const saveReportSetup = reportSetup.save;
export const storedPatientInvoiceReportSetupRevision = reportSetup.revision;
export const readableReportSetupRevision = reportSetup.readableRevision;
export const readLocalReportSetup = reportSetup.read;

/**
 * The invoicing setup with only the payment modes accepted at the front desk. In older stored setups `atCounter` is missing, and
 * all modes are accepted.
 */
export const counterInvoicingSetup = (setup: InvoicingSetup): InvoicingSetup => ({
  ...setup,
  paymentModes: setup.paymentModes.filter(mode => mode.atCounter !== false),
});
