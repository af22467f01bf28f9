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
import { prepared } from './sql.ts';

interface Schema<Snapshot> {
  safeParse(value: unknown): { success: true; data: Snapshot } | { success: false };
}

/** One snapshot of the lab's setup: held whole as the server sent it, so that a later version finds what this one can't read. */
class HeldSnapshot<Snapshot extends { revision: string | number }> {
  readonly #table: string;
  readonly #schema: Schema<Snapshot>;
  readonly #rescue: (body: unknown) => Snapshot | null;
  // A catalog takes longer to read than an invoice to place, so each connection keeps what it read last.
  readonly #read = new WeakMap<Database, { revision: Snapshot['revision']; snapshot: Snapshot | null }>();

  /** `rescue` gives what must be known of a body that this version can't read. */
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
    prepared<[string | number, string]>(
      db,
      `INSERT INTO ${this.#table} (only_row, revision, body) VALUES (1, ?, ?)
       ON CONFLICT (only_row) DO UPDATE SET revision = excluded.revision, body = excluded.body`,
    ).run(snapshot.revision, JSON.stringify(snapshot));
  };

  readonly revision = (db: Database): Snapshot['revision'] | null =>
    prepared<[], { revision: Snapshot['revision'] }>(db, `SELECT revision FROM ${this.#table}`).get()?.revision ?? null;

  /** Null also when this version can't read the body, or it is not of the revision it was stored under: ask for it whole. */
  readonly readableRevision = (db: Database): Snapshot['revision'] | null => {
    const revision = this.revision(db);
    return revision !== null && this.read(db)?.revision === revision ? revision : null;
  };

  /** Null when none is held or this version can't read it. Shared by all readers: never change what it answers. */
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
    const row = prepared<[], { body: string }>(db, `SELECT body FROM ${this.#table}`).get();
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
    return undefined; // no schema takes it
  }
}

const catalog = new HeldSnapshot<CatalogSnapshot>('catalog_snapshot', catalogSnapshotSchema);
const invoicingSetup = new HeldSnapshot<InvoicingSetup>('invoicing_setup_snapshot', invoicingSetupSchema);
// Without a setup results are released by themselves. A lab that approves them by hand must not begin to do so when an
// update can't read what is held; the empty revision keeps it stale, so the next sync brings it whole.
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

/** The setup as the counter reads it: only payment modes taken there. A mode of an older snapshot doesn't say, and is. */
export const counterInvoicingSetup = (setup: InvoicingSetup): InvoicingSetup => ({
  ...setup,
  paymentModes: setup.paymentModes.filter(mode => mode.atCounter !== false),
});
