// Sets up a lab's computer for automated tests: a real encrypted store, the setup of a small lab and a clock that the tests
// control.
import type { CatalogSnapshot, Directory, InvoicingSetup, ReportSetup } from '@orvane/contracts';
import { expect } from 'vitest';
import { openTestStore, type TestStore } from '../../../src/core/db/testing.ts';
import { queuedSetupReaders } from '../../../src/core/queued-setup-readers.ts';
import { directoryLimits, saveDirectory } from '../../../src/core/repositories/directory.ts';
import { SqliteFinance } from '../../../src/core/repositories/finance.ts';
import {
  readLocalReportSetup,
  saveCatalog,
  saveInvoicingSetup,
  saveReportSetup,
} from '../../../src/core/repositories/snapshots.ts';
import { financeUnitOfWork } from '../../../src/core/repositories/transaction-queue.ts';
import {
  CancelPatientInvoice,
  type CounterDeps,
  type FinanceDeps,
  financeUseCases,
  GivePatientRefund,
  type Ids,
  type LabContext,
  openPatientOrderStep,
  type PatientInvoiceDraft,
  PlacePatientInvoice,
  RegisterPatient,
  TakePatientPayment,
  type TransactionQueue,
} from '../src/index.ts';
import { aPatient } from './a-patient.ts';
import * as small from './small-lab.ts';

export interface LabSetup {
  catalog?: CatalogSnapshot | null;
  invoicing?: Partial<InvoicingSetup> | null;
  report?: Partial<ReportSetup> | null;
  directory?: Directory;
  /** An open database, with the objects that read and write its records. If missing, a new and empty database is opened. */
  store?: TestStore;
  /** If missing, each new id is one higher than the last, so that automated tests can predict it. */
  ids?: Ids;
}

export type TestLab = ReturnType<typeof openTestLab>;

/**
 * Simulates a front-desk computer for automated tests. Its clock is set to 10:00 on Monday 10 March 2025, in the lab's time zone.
 * If a part of the setup is null, the computer doesn't have it.
 */
export function openTestLab({
  catalog = small.catalog,
  invoicing = {},
  report = {},
  directory = small.directory,
  store = openTestStore(),
  ids = idsInARow(),
}: LabSetup = {}) {
  const { db, queued } = store;
  if (catalog) saveCatalog(db, catalog);
  if (invoicing) saveInvoicingSetup(db, { ...small.invoicingSetup, ...invoicing });
  if (report) saveReportSetup(db, { ...small.reportSetup, ...report });
  saveDirectory(db, directory);

  let now = new Date('2025-03-10T10:00:00+05:30');
  const clock = {
    now: () => now,
    set(instant: string) {
      now = new Date(instant);
    },
    tick(ms = 60_000) {
      now = new Date(now.getTime() + ms);
    },
  };

  /** Returns the context of a request by the user `actorId`. */
  const as = (actorId: string = small.ASHA): LabContext & { permissions: readonly string[] } => ({
    labId: small.LAB,
    labComputerId: small.COUNTER,
    actorId,
    ...(directoryLimits(db, actorId) ?? { discountLimitBp: 0, refundLimitPaise: 0 }),
    timeZone: 'Asia/Kolkata',
    sloAtRiskPercent: 80,
    permissions: directory.staff.find(person => person.id === actorId)?.permissions ?? [],
  });

  const held = queuedSetupReaders(db, queued);
  const counter: CounterDeps = {
    uow: store.unitOfWork,
    clock,
    ids,
    setup: held.counter,
    catalog: held.catalog,
    openPatientOrder: openPatientOrderStep({ current: () => readLocalReportSetup(db) }),
  };

  const timeZone = async () => 'Asia/Kolkata';
  const patients = { uow: store.unitOfWork, clock, ids, timeZone };
  const place = new PlacePatientInvoice(counter);

  let syncs = 0;
  const finance: FinanceDeps = {
    uow: financeUnitOfWork(store.unitOfWork, new SqliteFinance(db), () => syncs++),
    clock,
    ids,
    setup: held.invoicing,
  };

  return {
    store,
    clock,
    ids,
    as,
    counter,
    patients,
    reportSetup: held.reportSetup,
    takePayment: new TakePatientPayment(counter),
    giveRefund: new GivePatientRefund(counter),
    cancel: new CancelPatientInvoice(counter),
    finance,
    office: financeUseCases(finance),
    /** How many syncs the finance use cases have started. */
    syncs: () => syncs,

    async register(fields: Partial<Parameters<RegisterPatient['execute']>[1]> = {}): Promise<string> {
      const entry = aPatient({ name: 'Ravi', sex: 'male', age: { value: 35, unit: 'years' }, ...fields });
      const { patientId } = await new RegisterPatient(patients).execute(as(), entry);
      return patientId;
    },

    place: (draft: PatientInvoiceDraft, ctx = as()) => place.execute(ctx, draft),

    /** All rows of all tables. Used to check that a refused command changes nothing. */
    rows: () =>
      Object.fromEntries(
        db
          .prepare<[], { name: string }>("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'")
          .all()
          .map(({ name }) => [name, db.prepare(`SELECT * FROM "${name}"`).all()]),
      ),

    close: () => store.close(),
  };
}

function idsInARow(): Ids {
  let last = 1_000_000; // This start value is far above the ids in `small-lab.ts`.
  return { next: () => small.id(++last) };
}

/** A draft for a walk-in patient with routine priority. `items` are the ids of tests or of the package `CHECKUP`. */
export function draftOf(patientId: string, items: string[], fields: Partial<PatientInvoiceDraft> = {}): PatientInvoiceDraft {
  return {
    patientId,
    patientInvoiceChannelId: small.CHANNELS.walkIn,
    clientId: null,
    patientInvoiceDoctorId: null,
    patientInvoiceDoctorName: null,
    tags: [],
    items: items.map(itemId => ({
      kind: itemId === small.CHECKUP ? 'package' : 'test',
      itemId,
      priority: 'routine',
      tags: [],
    })),
    discount: null,
    serviceChargePaise: null,
    patientPayments: [],
    clientPays: null,
    ...fields,
  };
}

/** Checks that a command fails with the error code `code` and changes no row of the database. */
export async function expectRefusal(lab: TestLab, code: string, command: () => Promise<unknown>): Promise<void> {
  const before = lab.rows();
  await expect(command()).rejects.toMatchObject({ name: 'DomainError', code });
  expect(lab.rows()).toEqual(before);
}

/** Returns a queue that moves the simulated clock forward by a minute before each transaction. */
export function afterAMinute<Tx>(lab: Pick<TestLab, 'clock'>, queue: TransactionQueue<Tx>): TransactionQueue<Tx> {
  return {
    run(work) {
      lab.clock.tick();
      return queue.run(work);
    },
  };
}
