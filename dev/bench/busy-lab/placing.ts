// Saves an invoice in the database of a made-up busy lab, to measure how long this takes. For comparison, the same rows can also
// be inserted with plain SQL.
import { openPatientOrderStep, type PatientInvoiceDraft, PlacePatientInvoice } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { queuedSetupReaders } from '../../../src/core/queued-setup-readers.ts';
import { removing } from '../../../src/core/repositories/holding.ts';
import { readLocalReportSetup } from '../../../src/core/repositories/snapshots.ts';
import { makeStores } from '../../../src/core/repositories/stores.ts';
import { uuidV7 } from '../../../src/core/uuid-v7.ts';
import { LIST_READING_CONTEXT } from './index.ts';
import { CHANNEL, COUNTER, catalog, LAB, staff } from './setup.ts';
import { trackNewRows } from './track-new-rows.ts';
import { patientId } from './work.ts';

/** An invoice with five tests for a known patient, partly paid. */
export const draft: PatientInvoiceDraft = {
  patientId: patientId(5),
  patientInvoiceChannelId: CHANNEL,
  clientId: null,
  patientInvoiceDoctorId: null,
  patientInvoiceDoctorName: null,
  tags: [],
  items: catalog.tests.slice(0, 5).map(test => ({ kind: 'test', itemId: test.id, priority: 'routine', tags: [] })),
  discount: null,
  serviceChargePaise: null,
  patientPayments: [{ modeCode: 'cash', amountPaise: 10_000 }],
  clientPays: null,
};

export function makePlaceInvoice(db: Database): () => Promise<unknown> {
  const { unitOfWork, queued } = makeStores(db);
  const held = queuedSetupReaders(db, queued);
  const use = new PlacePatientInvoice({
    uow: unitOfWork,
    clock: { now: () => LIST_READING_CONTEXT.now },
    ids: { next: uuidV7 },
    setup: held.invoicing,
    catalog: held.catalog,
    openPatientOrder: openPatientOrderStep({ current: () => readLocalReportSetup(db) }),
  });
  const ctx = {
    labId: LAB,
    labComputerId: COUNTER,
    actorId: staff(1),
    discountLimitBp: 0,
    refundLimitPaise: 0,
    timeZone: 'Asia/Kolkata',
  };
  return () => use.execute(ctx, draft);
}

/**
 * The tables that are written when an invoice is placed and its samples are collected. Each table comes after the tables that it
 * refers to.
 */
const PLACED = [
  'patient_invoice',
  'patient_invoice_item',
  'patient_invoice_event',
  'patient_order',
  'lab_test',
  'lab_test_log',
  'outbox_unit',
  'outbox',
];

/**
 * Runs `place`, which saves invoices, and returns two functions. `copy` returns functions that insert copies of the saved rows
 * with new ids, to measure the database alone. `undo` deletes the saved rows, and all rows that were later added to the tables in
 * `PLACED`.
 */
export async function placeAndCopyRows(db: Database, place: () => Promise<unknown>) {
  const { tables, undo } = trackNewRows(db, PLACED);
  await place();
  const written = tables.flatMap(({ table, last }) => {
    const rows = db.prepare<[number], Record<string, unknown>>(`SELECT * FROM ${table} WHERE rowid > ?`).all(last);
    if (!rows[0]) return [];
    const columns = Object.keys(rows[0]).filter(column => column !== 'seq');
    const insert = db.prepare<unknown[]>(`INSERT INTO ${table} (${columns}) VALUES (${columns.map(() => '?')})`);
    return rows.map(row => ({ insert, values: columns.map(column => row[column]) }));
  });
  const ids = written.map(({ values }) => values[0]);

  return {
    copy(): (() => void)[] {
      const fresh = new Map(ids.map(id => [id, uuidV7()]));
      const renewed = (value: unknown) =>
        typeof value === 'string'
          ? value.replace(/[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/g, id => fresh.get(id) ?? id)
          : value;
      return written.map(({ insert, values }) => {
        const copied = values.map(renewed);
        return () => void insert.run(...copied);
      });
    },
    undo() {
      undo();
      removing(db, () => db.exec('DELETE FROM patient_invoice_counter'));
    },
  };
}
