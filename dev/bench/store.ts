// What the encrypted store costs on two years of a busy lab: 200,000 invoices with 800,000 tests.
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type CounterDeps, openPatientOrderStep, type PatientInvoiceDraft, PlacePatientInvoice } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { openEncryptedDatabase } from '../../src/core/db/open.ts';
import { readLocalCatalog, readLocalInvoicingSetup, readLocalReportSetup } from '../../src/core/repositories/snapshots.ts';
import { makeStores } from '../../src/core/repositories/stores.ts';
import { open, openBusyLab, TODAY } from './busy-lab/index.ts';
import { CHANNEL, COUNTER, catalog, id, LAB, staff } from './busy-lab/setup.ts';
import { type Row, time } from './row.ts';

const PLACINGS = 20;

function counterOf(db: Database) {
  const { unitOfWork, queued } = makeStores(db);
  const deps: CounterDeps = {
    uow: unitOfWork,
    clock: { now: () => new Date() },
    ids: { next: randomUUID },
    setup: { current: () => queued(() => readLocalInvoicingSetup(db)) },
    catalog: { current: () => queued(() => readLocalCatalog(db)) },
    openPatientOrder: openPatientOrderStep({ current: () => readLocalReportSetup(db) }),
  };
  const ctx = {
    labId: LAB,
    labComputerId: COUNTER,
    actorId: staff(1),
    discountLimitBp: 0,
    refundLimitPaise: 0,
    timeZone: 'Asia/Kolkata',
  };
  const use = new PlacePatientInvoice(deps);
  return { place: (draft: PatientInvoiceDraft) => use.execute(ctx, draft) };
}

const draft: PatientInvoiceDraft = {
  patientId: id(10, 5),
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

const PLACED = [
  'patient_invoice',
  'patient_invoice_item',
  'patient_invoice_event',
  'patient_order',
  'lab_test',
  'outbox_unit',
  'outbox',
];

/** The rows that one placing writes, made ready to be written again and again under new ids. */
async function rowsOfPlacing(db: Database, place: () => Promise<unknown>) {
  const last = PLACED.map(table => db.prepare<[], number>(`SELECT coalesce(max(rowid), 0) FROM ${table}`).pluck().get() ?? 0);
  await place();
  const written = PLACED.flatMap((table, index) => {
    const rows = db.prepare<[number], Record<string, unknown>>(`SELECT * FROM ${table} WHERE rowid > ?`).all(last[index] ?? 0);
    const [first = {}] = rows;
    const columns = Object.keys(first).filter(column => column !== 'seq');
    const insert = db.prepare<unknown[]>(`INSERT INTO ${table} (${columns}) VALUES (${columns.map(() => '?')})`);
    return rows.map(row => ({ insert, values: columns.map(column => row[column]) }));
  });
  const made = new Set(written.map(({ values }) => values[0]).filter(value => typeof value === 'string'));
  return () => {
    const fresh = new Map([...made].map(old => [old, randomUUID()]));
    const renew = (value: unknown) =>
      typeof value === 'string'
        ? value.replace(/[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/g, old => fresh.get(old) ?? old)
        : value;
    return written.map(({ insert, values }) => ({ insert, values: values.map(renew) }));
  };
}

export const rows: Row[] = [
  {
    name: 'Placing an invoice of 5 tests with a payment against its rows bare',
    aim: 2.5,
    prepare: async () => {
      const db = openBusyLab();
      const { place } = counterOf(db);
      const copy = await rowsOfPlacing(db, () => place(draft));
      const begin = db.prepare('BEGIN IMMEDIATE');
      const commit = db.prepare('COMMIT');
      return {
        ours: () => time(() => place(draft), PLACINGS),
        floor: () => {
          const copies = Array.from({ length: PLACINGS }, copy);
          return time(() => {
            begin.run();
            for (const { insert, values } of copies.pop() ?? []) insert.run(...values);
            commit.run();
          }, PLACINGS);
        },
        close: () => void db.close(),
      };
    },
  },
  {
    name: 'The worklist of a day with 400 invoices against reading its rows bare',
    aim: 3,
    prepare: () => {
      const db = openBusyLab();
      const { labLists } = makeStores(db);
      const query = { labBusinessDay: TODAY, departmentCode: null, stage: null, lateOnly: false };
      // The day's invoices, and those of the day before that are not finished.
      const ids = db
        .prepare<[], string>(
          `SELECT id FROM patient_invoice WHERE lab_business_day = '${TODAY}' OR (lab_business_day = date('${TODAY}', '-1 day')
             AND id NOT IN (SELECT patient_invoice_id FROM lab_patient_invoice_closed))`,
        )
        .pluck()
        .all();
      const invoices = '(SELECT value FROM json_each(?))';
      const orders = `(SELECT id FROM patient_order WHERE patient_invoice_id IN ${invoices})`;
      const reads = [
        `SELECT * FROM patient_invoice WHERE id IN ${invoices}`,
        `SELECT * FROM patient_invoice_item WHERE patient_invoice_id IN ${invoices}`,
        `SELECT * FROM patient_invoice_event WHERE patient_invoice_id IN ${invoices}`,
        `SELECT * FROM patient WHERE id IN (SELECT patient_id FROM patient_invoice WHERE id IN ${invoices})`,
        `SELECT * FROM patient_order WHERE patient_invoice_id IN ${invoices}`,
        `SELECT * FROM lab_test WHERE order_id IN ${orders}`,
        `SELECT * FROM lab_test_log WHERE lab_test_id IN (SELECT id FROM lab_test WHERE order_id IN ${orders})`,
      ].map(sql => db.prepare<[string]>(sql));
      return {
        ours: () => time(() => labLists.worklist({ ...query, now: new Date(`${TODAY}T12:00:00Z`), sloAtRiskPercent: 80 })),
        floor: () => time(() => reads.map(read => read.all(JSON.stringify(ids)))),
        close: () => void db.close(),
      };
    },
  },
  ...[
    ['part of a name', 'shetty 99'],
    ['a phone number', '9000791900'],
  ].map(
    ([what, search]): Row => ({
      name: `Finding a patient by ${what} against reading one by id`,
      prepare: () => {
        const db = openBusyLab();
        const { patients } = makeStores(db).tx;
        return {
          ours: () => time(() => patients.list({ search, limit: 200 })),
          floor: () => time(() => patients.findById(id(10, 5)), 100),
          close: () => void db.close(),
        };
      },
    }),
  ),
  {
    name: 'Opening two years of records against opening an empty database',
    aim: 1.5,
    prepare: () => {
      openBusyLab().close();
      const folder = mkdtempSync(join(tmpdir(), 'orvane-bench-'));
      const openEmpty = () => openEncryptedDatabase(join(folder, 'lab.sqlite'), { getKey: () => new Uint8Array(32) });
      return {
        ours: () => time(() => open().close()),
        floor: () => time(() => openEmpty().close()),
        close: () => rmSync(folder, { recursive: true }),
      };
    },
  },
];
