// Measures how fast the encrypted database is with two years of data from a busy lab: 200,000 invoices and 800,000 tests.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openEncryptedDatabase } from '../../src/core/db/open.ts';
import { makeStores } from '../../src/core/repositories/stores.ts';
import { LIST_READING_CONTEXT, open, openBusyLab, TODAY } from './busy-lab/index.ts';
import { makePlaceInvoice, placeAndCopyRows } from './busy-lab/placing.ts';
import { patientId } from './busy-lab/work.ts';
import { measureTime, type Row } from './row.ts';

const PLACINGS = 20;

export const rows: Row[] = [
  {
    name: 'Placing an invoice of 5 tests with a payment against its rows bare',
    aim: 2.5,
    prepare: async () => {
      const db = openBusyLab();
      const place = makePlaceInvoice(db);
      const { copy, undo } = await placeAndCopyRows(db, place);
      // These statements are prepared once, outside the measured time. IMMEDIATE takes the write
      // lock at the start of the transaction and not at its first insert.
      const begin = db.prepare('BEGIN IMMEDIATE');
      const commit = db.prepare('COMMIT');
      return {
        ours: () => measureTime(place, PLACINGS),
        floor: () => {
          // The copies are made before the clock starts, so the floor counts only the inserts.
          // There is one for each call: 20 copies for 20 calls, and each call pops its own. No
          // copy is inserted twice.
          const copies = Array.from({ length: PLACINGS }, copy);
          return measureTime(() => {
            // Each copied invoice gets a transaction of its own, so the floor pays for one commit
            // per invoice and not one for all 20.
            begin.run();
            for (const insert of copies.pop() ?? []) insert();
            commit.run();
          }, PLACINGS);
        },
        close: () => {
          undo();
          db.close();
        },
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
      // The invoices of today, and those of yesterday that aren't finished.
      const ids = db
        .prepare<[], string>(
          `SELECT id FROM patient_invoice WHERE lab_business_day = '${TODAY}' OR (lab_business_day = date('${TODAY}', '-1 day')
             AND id NOT IN (SELECT patient_invoice_id FROM lab_patient_invoice_closed))`,
        )
        .pluck()
        .all();
      // One parameter holds the whole list of ids as a JSON array, so the SQL text stays the same
      // for any number of invoices.
      const invoices = '(SELECT value FROM json_each(?))';
      // Contains `invoices` and thus its placeholder. Each statement below must use just one of
      // the two fragments, once, because `read.all` passes a single value.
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
        ours: () => measureTime(() => labLists.worklist({ ...query, ...LIST_READING_CONTEXT })),
        // Turning the ids into JSON happens again for each of the seven reads and is part of the
        // measured time.
        floor: () => measureTime(() => reads.map(read => read.all(JSON.stringify(ids)))),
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
          ours: () => measureTime(() => patients.list({ search, limit: 200 })),
          // Reading one row by its id is too short for a single measurement, so this is the
          // average of 100 calls. The search is timed as one call.
          floor: () => measureTime(() => patients.findById(patientId(5)), 100),
          close: () => void db.close(),
        };
      },
    }),
  ),
  {
    name: 'Opening two years of records against opening an empty database',
    aim: 1.5,
    prepare: () => {
      // Opens and closes the busy lab once before anything is measured, so that work needed only
      // the first time isn't counted in `ours`.
      openBusyLab().close();
      const folder = mkdtempSync(join(tmpdir(), 'orvane-bench-'));
      // The path is the same for each call, so the file is created by the first one. `run.ts`
      // doesn't count that call, and the measured ones open an existing database, as `ours` does.
      const openEmpty = () => openEncryptedDatabase(join(folder, 'lab.sqlite'), { getKey: () => new Uint8Array(32) });
      return {
        ours: () => measureTime(() => open().close()),
        floor: () => measureTime(() => openEmpty().close()),
        // Both sides close their database within the measured call, so none is open when the
        // folder is deleted.
        close: () => rmSync(folder, { recursive: true }),
      };
    },
  },
];
