// Two years of a busy lab, made once and kept beside the sources: what the store's speed is measured on.
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type Database from 'better-sqlite3-multiple-ciphers';
import { openEncryptedDatabase } from '../../../src/core/db/open.ts';
import { saveCatalog, saveInvoicingSetup, saveReportSetup } from '../../../src/core/repositories/snapshots.ts';
import { makeStores } from '../../../src/core/repositories/stores.ts';
import { catalog, invoicingSetup, reportSetup } from './setup.ts';
import { DAYS, dayOf, PATIENTS, patientOf, workDay } from './work.ts';

const FOLDER = join(import.meta.dirname, '../../../.cache/busy-lab-3');
const KEY = { getKey: () => new Uint8Array(32).fill(7) };

/** The lab's last business day, with a day's work on it. */
export const TODAY = dayOf(DAYS - 1);
/** What the lab's lists need to know of the moment they are read at. */
export const AT = { now: new Date(`${TODAY}T12:00:00Z`), sloAtRiskPercent: 80 };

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
  // Whatever is cut off is made again from the start.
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
      workDay(tx, day);
      // As the lab does every morning: what is found finished is left out of later reads.
      labLists.openWorkInvoices({ beforeDay: dayOf(day), ...AT });
    })();
  }
  db.close();
  renameSync(unfinished, FOLDER);
}
