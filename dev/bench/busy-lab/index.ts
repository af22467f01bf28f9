// Two years of a busy lab, made once and kept beside the sources: what the store's speed is measured on.
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { StoredPatientInvoice } from '@orvane/application';
import { copyTest } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { openEncryptedDatabase } from '../../../src/core/db/open.ts';
import { saveCatalog, saveInvoicingSetup, saveReportSetup } from '../../../src/core/repositories/snapshots.ts';
import { makeStores } from '../../../src/core/repositories/stores.ts';
import { CHANNEL, COUNTER, catalog, id, invoicingSetup, LAB, reportSetup, SOURCE, staff } from './setup.ts';

const DAYS = 500;
const INVOICES_A_DAY = 400;
const TESTS_AN_INVOICE = 4;
const PATIENTS = 100_000;
/** Kept on the last days: work that is not finished yet. */
const OPEN_INVOICES = 200;

const FOLDER = join(import.meta.dirname, '../../../.cache/busy-lab-1');
const KEY = { getKey: () => new Uint8Array(32).fill(7) };

const NAMES = ['Meera', 'Ravi', 'Fathima', 'Joseph', 'Lakshmi', 'Arun', 'Devi', 'Thomas', 'Anjali', 'Mohammed'];
const SURNAMES = ['Nair', 'Menon', 'Pillai', 'Varghese', 'Rahman', 'Das', 'Iyer', 'Kurian', 'Joy', 'Babu', 'Shetty'];

/** The lab's last business day, with a day's work on it. */
export const TODAY = dayOf(DAYS - 1);
export const databasePath = join(FOLDER, 'lab.sqlite');
export const open = () => openEncryptedDatabase(databasePath, KEY);

export function openBusyLab(): Database {
  if (!existsSync(FOLDER)) make();
  return open();
}

function make(): void {
  process.stderr.write('Making two years of a busy lab; this happens once …\n');
  const unfinished = `${FOLDER}.part`;
  rmSync(unfinished, { recursive: true, force: true });
  mkdirSync(unfinished, { recursive: true });
  const db = openEncryptedDatabase(join(unfinished, 'lab.sqlite'), KEY);
  db.pragma('synchronous = OFF');
  saveCatalog(db, catalog);
  saveInvoicingSetup(db, invoicingSetup);
  saveReportSetup(db, reportSetup);
  const { tx } = makeStores(db);
  db.transaction(() => {
    for (let n = 0; n < PATIENTS; n++) {
      tx.patients.save({
        id: id(10, n),
        labId: LAB,
        version: 1,
        name: `${NAMES[n % NAMES.length]} ${SURNAMES[n % SURNAMES.length]} ${n}`,
        sex: n % 2 ? 'male' : 'female',
        birth: { year: 1940 + (n % 80), month: null, day: null },
        phone: `+91 9${String((n * 7919) % 1_000_000_000).padStart(9, '0')}`,
        address: null,
      });
    }
  })();
  for (let day = 0; day < DAYS; day++) db.transaction(() => workDay(tx, day))();
  db.exec(`INSERT INTO lab_patient_invoice_closed
    SELECT id FROM patient_invoice WHERE rowid <= (SELECT max(rowid) FROM patient_invoice) - ${INVOICES_A_DAY + OPEN_INVOICES}`);
  db.pragma('wal_checkpoint(TRUNCATE)');
  db.close();
  renameSync(unfinished, FOLDER);
}

function workDay(tx: ReturnType<typeof makeStores>['tx'], day: number): void {
  for (let n = 0; n < INVOICES_A_DAY; n++) {
    const number = day * INVOICES_A_DAY + n;
    const tests = Array.from({ length: TESTS_AN_INVOICE }, (_, test) => testOf(number * 7 + test));
    const placedAt = new Date(Date.UTC(2025, 0, 1 + day, 2, n)).toISOString();
    const labBusinessDay = dayOf(day);
    const made = { labId: LAB, labComputerId: COUNTER, staffId: staff(n % 5) };
    const grossPaise = tests.reduce((sum, test) => sum + test.pricePaise, 0);
    const invoice: StoredPatientInvoice = {
      ...made,
      id: id(11, number),
      placedAt,
      number: `R1-${labBusinessDay.slice(8)}${labBusinessDay.slice(5, 7)}${labBusinessDay.slice(2, 4)}-0900-${String(n + 1).padStart(3, '0')}`,
      patientId: id(10, (number * 31) % PATIENTS),
      patientInvoiceChannelId: CHANNEL,
      clientId: null,
      clientPays: false,
      patientInvoiceDoctorId: null,
      patientInvoiceDoctorName: null,
      tags: [],
      items: tests.map((test, position) => ({
        id: id(12, number * 10 + position),
        kind: 'test',
        itemId: test.id,
        shortCode: test.content.shortCode,
        name: test.content.name,
        pricePaise: test.pricePaise,
        priority: 'routine',
        tags: [],
        sloMinutes: 240,
      })),
      discount: null,
      discountStatus: 'none',
      serviceChargePaise: 0,
      taxRateBp: 0,
      grossPaise,
      discountPaise: 0,
      taxPaise: 0,
      totalPaise: grossPaise,
      readyAt: null,
      labBusinessDay,
    };
    tx.patientInvoices.savePatientInvoice(invoice);
    const money = { staffId: made.staffId, labComputerId: COUNTER, occurredAt: placedAt, labBusinessDay };
    tx.patientInvoices.addPatientInvoiceEvent({
      ...money,
      id: id(13, number),
      patientInvoiceId: invoice.id,
      type: 'PatientPaymentTaken',
      amountPaise: grossPaise,
      modeCode: 'cash',
    });
    tx.lab.saveOrder({
      ...made,
      id: id(14, number),
      openedAt: placedAt,
      patientInvoiceId: invoice.id,
      labBusinessDay,
      patient: { sex: 'male', age: { value: 40, unit: 'years' } },
      tests: tests.map((test, position) => ({
        id: id(15, number * 10 + position),
        patientInvoiceItemId: id(12, number * 10 + position),
        priority: 'routine',
        content: copyTest(test, catalog.departments),
        sourceId: SOURCE,
        listPricePaise: test.pricePaise,
      })),
    });
    if (day === DAYS - 1 && n % 4 === 0) continue; // still to be collected
    const finished = number < DAYS * INVOICES_A_DAY - INVOICES_A_DAY - OPEN_INVOICES;
    for (const [position, test] of tests.entries()) {
      const key = number * 10 + position;
      const record = { labTestId: id(15, key), staffId: staff(n % 5), occurredAt: placedAt, labBusinessDay };
      const collected = { after: null, collectedBy: staff(1), collectedAt: placedAt };
      tx.lab.addRecord({ ...record, id: id(16, key), type: 'LabTestSampleCollected', ...collected });
      if (!finished) continue;
      tx.lab.addRecord({
        ...record,
        id: id(17, key),
        type: 'LabTestReleased',
        after: id(16, key),
        mode: 'auto',
        results: test.content.parameters.map(({ code }) => ({
          code,
          value: '13.4',
          calculatedOverride: false,
          markOverride: null,
        })),
        remark: '',
        patientInvoiceReportSignatories: [],
      });
    }
    if (!finished) continue;
    tx.lab.addPatientInvoiceHandover({
      id: id(18, number),
      patientInvoiceId: invoice.id,
      staffId: made.staffId,
      occurredAt: placedAt,
      labBusinessDay,
      document: 'patient-invoice-report',
      how: 'printed',
      tests: tests.map((_, position) => ({ labTestId: id(15, number * 10 + position), version: 1 })),
      phone: null,
      balanceDuePaise: 0,
      goAheadReason: null,
    });
  }
}

function testOf(n: number) {
  const test = catalog.tests[n % catalog.tests.length];
  if (!test) throw new Error('The catalog is empty');
  return test;
}

function dayOf(day: number): string {
  return new Date(Date.UTC(2025, 0, 1 + day)).toISOString().slice(0, 10);
}
