// Runs one computer's back end in its own process, with random actions by its users. The test may kill the process at any moment.
import { randomUUID } from 'node:crypto';
import { AccessError, foldTest, stateOf, TransportError } from '@orvane/application';
import type { PatientOrderTest, ResultEntry } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import { DEMO_PASSWORD, demoId } from '../../../../dev/lab-server/src/demo/index.ts';
import { aPatient } from '../../../../packages/application/test/a-patient.ts';
import { openEncryptedDatabase } from '../../db/open.ts';
import type { LabComputerIdentity } from '../../repositories/lab-computer.ts';
import { readLocalCatalog, readLocalInvoicingSetup } from '../../repositories/snapshots.ts';
import { makeStores } from '../../repositories/stores.ts';
import { digestLabRecords, missingFrom } from './digest-lab-records.ts';
import { composeComputer } from './enrol.ts';
import { seededRandom } from './random.ts';

export interface BackEndSettings {
  file: string;
  key: string;
  identity: LabComputerIdentity;
  url: string;
  seed: number;
  requestTimeoutMs: number;
}

/** The tasks that the automated test `faults.test.ts` sends to the back end of each simulated computer. */
export type Task =
  /** Runs a number of random user actions. */
  | { do: 'work'; commands: number }
  /**
   * Syncs, and resolves all conflicts that can be resolved now, so that this computer agrees with the server. Returns how many
   * changes are still unsent, refused or in conflict.
   */
  | { do: 'agree' }
  | { do: 'tell records' }
  /**
   * Removes old finished records from this computer, as if half a year had passed, and returns their keys. The cash is counted
   * first, because records since the last count are never removed.
   */
  | { do: 'let go' };

export type Report =
  /**
   * The process has started and waits for a message with its settings. They contain secrets, so they aren't passed on the command
   * line, which every user of the computer can read.
   */
  | { kind: 'started' }
  | { kind: 'ready' }
  /**
   * The ids of the records and changes that a user action has created. The automated test later checks that none of them was
   * lost.
   */
  | { kind: 'made'; ids: string[] }
  /**
   * Sent before a conflict is resolved. `ids` contains the changes and new patients that may disappear, so that the automated
   * test no longer expects them.
   */
  | { kind: 'settling'; ids: string[] }
  | { kind: 'done'; answer: unknown }
  | { kind: 'failed'; message: string };

const tell = (report: Report) => process.send?.(report);

const settings = await new Promise<BackEndSettings>(resolve => {
  process.once('message', (given: BackEndSettings) => resolve(given));
  tell({ kind: 'started' });
});
const random = seededRandom(settings.seed);
const pick = <Item>(items: readonly Item[]): Item => {
  const item = items[Math.floor(random() * items.length)];
  if (item === undefined) throw new DomainError('NOTHING_TO_PICK', 'There is nothing of the kind here yet');
  return item;
};

const db = openEncryptedDatabase(settings.file, { getKey: () => Buffer.from(settings.key, 'hex') });
db.pragma('synchronous = OFF'); // killing the process loses nothing that was already written to the system
const stores = makeStores(db);
const { tx } = stores;
let drawn: string[] = [];
const ids = {
  next() {
    const id = randomUUID();
    drawn.push(id);
    return id;
  },
};
const desk = composeComputer(stores, settings.identity, settings.url, {
  ids,
  // The pauses between syncs are a hundredth of the usual ones, so that the automated test runs quickly.
  scheduler: { set: (work, ms) => setTimeout(work, ms / 100), clear: timer => clearTimeout(timer as NodeJS.Timeout) },
  sync: { requestTimeoutMs: settings.requestTimeoutMs, streamBackoff: { firstMs: 10, maxMs: 200 } },
});

const MANAGER = demoId('staff', 'anjali');
/** A person whose login is deactivated and activated again during the automated test. */
const LEAVING = demoId('staff', 'suresh');
const as = () => desk.as(random() < 0.2 ? LEAVING : MANAGER);

const idsIn = (table: string) =>
  db
    .prepare<[], { id: string }>(`SELECT id FROM ${table} ORDER BY id`)
    .all()
    .map(({ id }) => id);
/** Picks one of the first few records, so that both computers often change the same record and cause a conflict. */
const contested = (table: string) => pick(idsIn(table).slice(0, 6));
const any = (table: string) => pick(idsIn(table));

const person = () =>
  aPatient({
    name: `${pick(['Asha', 'Latha', 'Ravi', 'Biju'])} ${Math.floor(random() * 1e6)}`,
    sex: pick(['male', 'female', 'other'] as const),
    age: { value: 1 + Math.floor(random() * 90), unit: 'years' },
    phone: pick([null, '98470 00000']),
  });

async function place(): Promise<void> {
  const catalog = readLocalCatalog(db);
  const setup = readLocalInvoicingSetup(db);
  const tests = new Set([pick(catalog?.tests ?? []), pick(catalog?.tests ?? [])]);
  await desk.invoicing.place(await as(), {
    patientId: any('patient'),
    patientInvoiceChannelId: pick(setup?.patientInvoiceChannels ?? []).id,
    clientId: null,
    patientInvoiceDoctorId: null,
    patientInvoiceDoctorName: null,
    tags: [],
    items: [...tests].map(({ id }) => ({ kind: 'test', itemId: id, priority: 'routine', tags: [] })),
    discount: null,
    serviceChargePaise: null,
    patientPayments: random() < 0.5 ? [{ modeCode: 'cash', amountPaise: 1000 }] : [],
  });
}

const anyResults = ({ content }: PatientOrderTest): ResultEntry[] =>
  content.parameters
    .filter(({ resultType }) => resultType === 'number')
    .map(({ code }) => ({ code, value: String(1 + Math.floor(random() * 20)), calculatedOverride: false, markOverride: null }));

/** Takes a lab test to its next step, which depends on its current stage. */
async function workOn(labTestId: string): Promise<void> {
  const { state } = await desk.lab.test(await as(), labTestId);
  const seen = { labTestId, expectedLatestId: state.latestId };
  const hasResults = state.results.some(({ value }) => value !== '');
  const test = tx.lab.orderOfTest(labTestId)?.tests.find(({ id }) => id === labTestId);
  const entered = { ...seen, results: test ? anyResults(test) : [], remark: '' };
  if (state.stage === 'waiting') {
    const collected = { labTestIds: [labTestId], collectedBy: MANAGER, collectedAt: new Date().toISOString() };
    await desk.lab.collect(await as(), collected);
  } else if (state.stage === 'submitted') {
    await desk.lab.approve(await as(), { tests: [seen], secret: DEMO_PASSWORD });
  } else if (state.stage === 'released') {
    await desk.lab.revise(await as(), { ...entered, reason: 'Typing slip', secret: DEMO_PASSWORD });
  } else if (hasResults && random() < 0.7) {
    await desk.lab.submit(await as(), { tests: [seen] });
  } else {
    await desk.lab.save(await as(), entered);
  }
}

/** Finishes an invoice: takes the money due and releases all its tests. */
async function finish(): Promise<void> {
  const patientInvoiceId = any('patient_invoice');
  const invoice = tx.patientInvoices.findPatientInvoice(patientInvoiceId);
  const due = invoice ? stateOf(invoice, tx.patientInvoices.events(patientInvoiceId)).balanceDuePaise : 0;
  if (due > 0) await desk.invoicing.takePatientPayment(await as(), { patientInvoiceId, modeCode: 'cash', amountPaise: due });
  for (const { id } of tx.lab.ordersOfPatientInvoice(patientInvoiceId).flatMap(order => order.tests)) {
    for (let step = 0; step < 8 && foldTest(tx.lab.records(id), tx.lab.chainChoices(id)).stage !== 'released'; step++) {
      await workOn(id);
    }
  }
}

async function spend(): Promise<void> {
  const category = readLocalInvoicingSetup(db)?.voucherEntryCategories?.find(
    ({ key, kind }) => key === null && kind === 'expense',
  );
  const labBusinessDay = new Date().toISOString().slice(0, 10);
  await desk.finance.recordEntry(await as(), {
    kind: 'expense',
    labBusinessDay,
    categoryId: category?.id ?? '',
    payee: 'Tea shop',
    amountPaise: 4000,
    modeCode: 'cash',
    drawer: true,
    note: null,
    vendorId: null,
  });
}

async function letGo(): Promise<string[]> {
  const { expectedPaise } = await desk.finance.drawerNow(await as());
  const countedPaise = Math.max(0, expectedPaise);
  await desk.finance.countCash(await as(), { countedPaise, reason: 'Counted', checkedById: null });
  const later = new Date(Date.now() + 200 * 24 * 60 * 60 * 1000);
  return stores.unitOfWork.run(() => {
    const before = digestLabRecords(db, tx);
    stores.holding.removeOld(later);
    return missingFrom(before, digestLabRecords(db, tx));
  });
}

async function edit(): Promise<void> {
  const patientId = contested('patient');
  const held = tx.patients.findById(patientId);
  if (held) await desk.updatePatientDetails.execute(await as(), patientId, { version: held.version, details: held }, person());
}

const COMMANDS: readonly (() => Promise<unknown>)[] = [
  async () => desk.registerPatient.execute(await as(), person()),
  edit,
  edit,
  place,
  async () =>
    desk.invoicing.takePatientPayment(await as(), {
      patientInvoiceId: any('patient_invoice'),
      modeCode: 'upi',
      amountPaise: 100,
    }),
  async () => desk.invoicing.cancel(await as(), { patientInvoiceId: any('patient_invoice'), reason: 'Placed twice' }),
  () => workOn(contested('lab_test')),
  () => workOn(any('lab_test')),
  () => workOn(any('lab_test')),
  finish,
  finish,
  async () => desk.flags.settle(await as(), { flagId: contested('flag'), note: 'Looked into' }),
  spend,
  async () => desk.finance.voidEntry(await as(), { target: 'voucher-entry', targetId: any('voucher_entry'), reason: 'Twice' }),
];

async function work(commands: number): Promise<void> {
  await logIn();
  for (let command = 0; command < commands; command++) {
    drawn = [];
    try {
      await pick(COMMANDS)();
      tell({ kind: 'made', ids: drawn });
    } catch (error) {
      // Random actions may be refused, for example if a test was released or a patient changed meanwhile.
      if (!(error instanceof DomainError)) throw error;
    }
  }
  // Conflicts that can't be resolved now, for example because the server can't be reached, are resolved later.
  await settleConflicts().catch((error: unknown) => {
    if (!(error instanceof DomainError || isUnreachable(error))) throw error;
  });
}

const isUnreachable = (error: unknown) => error instanceof AccessError || error instanceof TransportError;

/** Logs the manager in, unless they are already logged in online. If the server can't be reached, they are logged in offline. */
async function logIn(): Promise<void> {
  if (desk.session.token() === null) await desk.session.login('anjali', DEMO_PASSWORD);
}

async function settleConflicts(): Promise<void> {
  const permissions = ['sync-conflicts.resolve', 'patients.write'];
  const { conflicts } = desk;
  const manager = await desk.as(MANAGER);
  for (;;) {
    const item = (await conflicts.list(manager, permissions)).find(one => 'patientName' in one && !one.waiting && !one.syncing);
    if (!item) return;
    const current = await conflicts.current(manager, permissions, item.id);
    const expected = current && { version: current.state.version, details: current.state };
    const change = (await desk.syncStore.flagged()).find(({ id }) => id === item.id);
    // `keep-current` keeps the server's version. If the server has none, the patient is deleted on this computer. That is refused
    // if the patient has invoices.
    const choice = current === null && change?.hasInvoices ? 'apply-mine' : pick(['keep-current', 'apply-mine'] as const);
    const isGivenUp = current === null && choice === 'keep-current' && change;
    tell({ kind: 'settling', ids: [item.id, ...(isGivenUp ? [change.entry.aggregateId, ...change.behindIds] : [])] });
    await conflicts.execute(manager, item.id, choice, { permissions, expected });
  }
}

async function agree() {
  await desk.sync.runOnce();
  await logIn();
  await settleConflicts().catch((error: unknown) => {
    // Some conflicts can't be resolved yet, for example because other changes must be sent first. Such errors are ignored,
    // because the automated test repeats this task later.
    const comesLater =
      error instanceof DomainError ? ['WAIT_FOR_SYNC', 'CONFLICT_CHANGED'].includes(error.code) : isUnreachable(error);
    if (!comesLater) throw error;
  });
  await desk.sync.runOnce();
  const { pending, conflicts, refused, turnedAway, lastError } = await desk.sync.status();
  return { pending, conflicts, refused, turnedAway, lastError };
}

const run = (task: Task): Promise<unknown> | unknown => {
  if (task.do === 'work') return work(task.commands);
  if (task.do === 'agree') return agree();
  if (task.do === 'let go') return letGo();
  return digestLabRecords(db, tx);
};

process.on('message', async (task: Task) => {
  try {
    tell({ kind: 'done', answer: await run(task) });
  } catch (error) {
    tell({ kind: 'failed', message: error instanceof Error ? (error.stack ?? error.message) : String(error) });
  }
});
desk.sync.start();
tell({ kind: 'ready' });
