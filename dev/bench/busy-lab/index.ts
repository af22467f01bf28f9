// Two years of data of a busy lab, on which the database's speed is measured. The data is made once and kept in `.cache`.
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type Database from 'better-sqlite3-multiple-ciphers';
import { openEncryptedDatabase } from '../../../src/core/db/open.ts';
import { saveCatalog, saveInvoicingSetup, saveReportSetup } from '../../../src/core/repositories/snapshots.ts';
import { makeStores } from '../../../src/core/repositories/stores.ts';
import { catalog, invoicingSetup, reportSetup } from './setup.ts';
import { addDayOfWork, DAYS, dayOf, PATIENTS, patientOf } from './work.ts';

const FOLDER = join(import.meta.dirname, '../../../.cache/busy-lab-3');
const KEY = { getKey: () => new Uint8Array(32).fill(7) };

/** The last day of the made-up data. It has a full day's work. */
export const TODAY = dayOf(DAYS - 1);
/** Options for reading the lab's lists. A test is at risk of being late after `sloAtRiskPercent` percent of its target time. */
export const LIST_READING_CONTEXT = { now: new Date(`${TODAY}T12:00:00Z`), sloAtRiskPercent: 80 };

export const open = () => openEncryptedDatabase(join(FOLDER, 'lab.sqlite'), KEY);

export function openBusyLab(): Database {
  if (!existsSync(FOLDER)) make();
  return open();
}

function make(): void {
  process.stderr.write('Making two years of a busy lab, 5 GB in .cache; this takes some minutes, once …\n');
  const unfinished = `${FOLDER}.part`;
  rmSync(unfinished, { recursive: true, force: true });
  mkdirSync(unfinished, { recursive: true });
  const db = openEncryptedDatabase(join(unfinished, 'lab.sqlite'), KEY);
  // With these faster settings, a crash can damage the database. That is acceptable, because an unfinished database is deleted
  // and made again.
  db.pragma('synchronous = OFF');
  db.pragma('journal_mode = MEMORY');
  saveCatalog(db, catalog);
  saveInvoicingSetup(db, invoicingSetup);
  saveReportSetup(db, reportSetup);
  const { labLists, tx } = makeStores(db);
  db.transaction(() => {
    for (let n = 0; n < PATIENTS; n++) tx.patients.save(patientOf(n));
  })();
  for (let day = 0; day < DAYS; day++) {
    db.transaction(() => {
      addDayOfWork(tx, day);
      // Reads the unfinished invoices of earlier days, as the application does every day in real use. This also marks invoices
      // that are finished by now, so that later reads skip them.
      labLists.openWorkInvoices({ beforeDay: dayOf(day), ...LIST_READING_CONTEXT });
    })();
  }
  db.close();
  renameSync(unfinished, FOLDER);
}
