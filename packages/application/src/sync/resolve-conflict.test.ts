import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DEMO_PASSWORD, demoId, demoSetup } from '../../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../../dev/lab-server/src/index.ts';
import { setUpTestComputer, type TestComputer } from '../../../../src/core/sync/test/enrol.ts';
import { aPatient } from '../../test/a-patient.ts';
import { type ConflictChoice, PROTOCOL_VERSION, type SettleOptions } from '../index.ts';

const MEERA = demoId('staff', 'meera');
/** The id of an unknown user. The server refuses all changes that this user made. */
const STRANGER = randomUUID();
const MAY_RESOLVE = ['sync-conflicts.resolve', 'patients.write'];

let server: LabServer;
let here: TestComputer;
let elsewhere: TestComputer;
beforeEach(async () => {
  server = await startLabServer({ file: null, setup: demoSetup });
  [here, elsewhere] = [await setUpTestComputer(server), await setUpTestComputer(server)];
  await here.session.login('meera', DEMO_PASSWORD);
});
afterEach(async () => {
  for (const computer of [here, elsewhere]) await computer.close();
  await server.close();
});

const typed = (name: string) => aPatient({ name });

const patient = ({ store }: TestComputer, patientId: string) => {
  const held = store.tx.patients.findById(patientId);
  if (!held) throw new Error('That patient is not held');
  return held;
};

async function register(computer: TestComputer, name: string, actor = MEERA): Promise<string> {
  return (await computer.registerPatient.execute(await computer.as(actor), typed(name))).patientId;
}

async function rename(computer: TestComputer, patientId: string, name: string, actor = MEERA): Promise<void> {
  const held = patient(computer, patientId);
  const expected = { version: held.version, details: held };
  await computer.updatePatientDetails.execute(await computer.as(actor), patientId, expected, typed(name));
}

/** Fetches the server's version of a patient, as a user sees it before deciding. */
async function onServer(patientId: string): Promise<SettleOptions['expected']> {
  const current = await here.transport.fetchPatient(patientId);
  return current && { version: current.state.version, details: current.state };
}

const list = async (permissions = MAY_RESOLVE, actor = MEERA) => here.conflicts.list(await here.as(actor), permissions);

async function settle(id: string, choice: ConflictChoice, options: Partial<SettleOptions> = {}, actor = MEERA): Promise<void> {
  const [change] = (await here.syncStore.flagged()).filter(one => one.id === id);
  const expected = change ? await onServer(change.entry.aggregateId) : null;
  await here.conflicts.execute(await here.as(actor), id, choice, { permissions: MAY_RESOLVE, expected, ...options });
}

/** Creates a conflict: both computers rename one patient, and the other computer's name reaches the server first. */
async function conflict(): Promise<string> {
  const patientId = await register(here, 'Asha');
  for (const computer of [here, elsewhere]) await computer.sync.runOnce();
  await rename(here, patientId, 'Asha Here');
  await rename(elsewhere, patientId, 'Asha Elsewhere');
  for (const computer of [elsewhere, here]) await computer.sync.runOnce();
  return patientId;
}

const actions = async () => (await here.store.auditOutbox.oldest(10)).map(({ event }) => event.action);

test.each<[ConflictChoice, string, number]>([
  ['keep-current', 'Asha Elsewhere', 2],
  ['apply-mine', 'Asha Here', 3],
])('a conflict settled by %s leaves the same patient everywhere', async (choice, name, version) => {
  const patientId = await conflict();
  const [item] = await list();
  expect(item).toMatchObject({ kind: 'conflict', author: 'Meera Chirakkal', mine: { name: 'Asha Here' }, waiting: false });
  expect(item).toMatchObject({ current: { name: 'Asha Elsewhere' }, reason: null, isRegistration: false, laterChanges: 0 });

  await settle(item?.id ?? '', choice, { reason: '   ' });
  expect(await list()).toEqual([]);
  // The server has logged the settlement itself, so this computer adds no audit event.
  expect(await actions()).toEqual([]);
  for (const computer of [here, elsewhere]) await computer.sync.runOnce();
  for (const computer of [here, elsewhere]) expect(patient(computer, patientId)).toMatchObject({ name, version });
});

test('changes of one patient are settled in order, and only on the version that the user saw', async () => {
  const patientId = await conflict();
  await rename(here, patientId, 'Asha Again', STRANGER);
  const [first] = await list();
  await expect(settle(first?.id ?? '', 'keep-current')).rejects.toMatchObject({ code: 'WAIT_FOR_SYNC' });
  await here.sync.runOnce();
  const [earlier, later] = await list();
  expect([earlier, later]).toMatchObject([
    { laterChanges: 1 },
    { waiting: true, reason: 'The server does not know the person who made this change.' },
  ]);
  await expect(settle(later?.id ?? '', 'keep-current')).rejects.toMatchObject({ code: 'RESOLVE_EARLIER_FIRST' });

  const expected = await onServer(patientId);
  await rename(elsewhere, patientId, 'Asha Newest');
  await elsewhere.sync.runOnce();
  await expect(settle(earlier?.id ?? '', 'keep-current', { expected })).rejects.toMatchObject({ code: 'CONFLICT_CHANGED' });
  await settle(earlier?.id ?? '', 'keep-current');
  await settle(later?.id ?? '', 'keep-current');
  expect(patient(here, patientId)).toMatchObject({ name: 'Asha Newest' });
  expect(await actions()).toEqual(['conflict.discarded']);
});

test('a registration that the server never saved can be discarded with all later changes, or made again', async () => {
  const [gone, again] = [await register(here, 'Gone', STRANGER), await register(here, 'Again', STRANGER)];
  for (const patientId of [gone, again]) await rename(here, patientId, 'Later');
  await here.sync.runOnce();
  // The status counts them as conflicts, so that users settle them instead of calling support.
  expect(await here.syncStatus()).toMatchObject({ conflicts: 4, refused: 0, turnedAway: [] });
  const [first, second] = (await list()).filter(item => 'isRegistration' in item && item.isRegistration);
  await settle(first?.id ?? '', 'keep-current');
  expect(here.store.tx.patients.findById(gone)).toBeNull();
  await settle(second?.id ?? '', 'apply-mine');
  expect(await actions()).toEqual(['conflict.discarded', 'conflict.cleared', 'conflict.applied-mine']);

  await here.sync.runOnce();
  expect(server.lab.log.patient(again)).toMatchObject({ state: { name: 'Again', version: 1 }, changedById: MEERA });
  const [behind, ...others] = await list();
  expect(others).toEqual([]);
  await settle(behind?.id ?? '', 'apply-mine');
  await here.sync.runOnce();
  expect(server.lab.log.patient(again)).toMatchObject({ state: { name: 'Later', version: 2 } });
});

test('users see and settle their own changes, and need the right to edit patients to apply one again', async () => {
  await conflict();
  const [{ id } = { id: '' }] = await list();
  expect(await list(['patients.write'])).toHaveLength(1);
  expect(await list(['patients.write'], STRANGER)).toEqual([]);
  expect(await list(['patient-invoices.manage'])).toEqual([]);
  const refusals: [string, () => Promise<void>][] = [
    ['FORBIDDEN', () => settle(id, 'keep-current', { permissions: ['patients.write'] }, STRANGER)],
    ['NEEDS_PATIENTS_WRITE', () => settle(id, 'apply-mine', { permissions: ['sync-conflicts.resolve'] })],
    ['CONFLICT_NOT_FOUND', () => settle(randomUUID(), 'keep-current')],
    // The active user is Meera, not the one who settles.
    ['NOT_LOGGED_IN', () => settle(id, 'keep-current', {}, demoId('staff', 'anjali'))],
  ];
  for (const [code, refused] of refusals) await expect(refused()).rejects.toMatchObject({ code });
});

test('a refused registration with a colleague’s later change can be discarded only by users who may settle both', async () => {
  const patientId = await register(here, 'Asha');
  await rename(here, patientId, 'Typed by a colleague', STRANGER);
  for (const { entries } of await here.syncStore.pendingUnits(200)) {
    for (const { id } of entries) await here.syncStore.markRefused(id, 'ACTOR_NOT_PERMITTED');
  }
  const [{ id } = { id: '' }] = await list(['patients.write']);
  await expect(settle(id, 'keep-current', { permissions: ['patients.write'] })).rejects.toMatchObject({ code: 'FORBIDDEN' });
  expect(patient(here, patientId)).toMatchObject({ name: 'Typed by a colleague' });
  await settle(id, 'keep-current');
  expect(here.store.tx.patients.findById(patientId)).toBeNull();
});

test('if new entries arrive during every attempt, the user is asked to try again', async () => {
  const patientId = await register(here, 'Asha');
  await here.sync.runOnce();
  await rename(here, patientId, 'Refused', STRANGER);
  await here.sync.runOnce();
  const [refused] = await list();
  let position = 1000;
  const fetchPatient = here.transport.fetchPatient.bind(here.transport);
  here.transport.fetchPatient = async id => {
    await here.syncStore.applyPulled([], String(++position));
    return fetchPatient(id);
  };
  await expect(settle(refused?.id ?? '', 'keep-current')).rejects.toMatchObject({ code: 'TRY_AGAIN' });
  // The log advanced once when the user looked at the patient, and once in each of four attempts.
  expect(position).toBe(1005);
});

test('a registration that reaches the server while a user discards it stays on this computer', async () => {
  const suresh = demoId('staff', 'suresh');
  const employ = (deactivatedAt: string | null) => {
    const { people } = server.lab.company;
    server.lab.change({ people: people.map(person => (person.id === suresh ? { ...person, deactivatedAt } : person)) });
  };
  employ(server.lab.now());
  const patientId = await register(here, 'Asha', suresh);
  const units = await here.syncStore.pendingUnits(200);
  await here.sync.runOnce();
  const [refused] = await list();

  const fetchPatient = here.transport.fetchPatient.bind(here.transport);
  let looks = 0;
  here.transport.fetchPatient = async id => {
    const held = await fetchPatient(id);
    // The user's own look comes first. During the second call, an old upload from before the refusal reaches the server late.
    if (++looks === 2) {
      employ(null);
      await here.transport.push({ protocolVersion: PROTOCOL_VERSION, units });
      await here.sync.runOnce();
    }
    return held;
  };
  await expect(settle(refused?.id ?? '', 'keep-current')).rejects.toMatchObject({ code: 'CONFLICT_CHANGED' });
  await settle(refused?.id ?? '', 'keep-current');

  await elsewhere.sync.runOnce();
  await rename(elsewhere, patientId, 'Asha K');
  for (const computer of [elsewhere, here]) await computer.sync.runOnce();
  expect(await here.sync.status()).toMatchObject({ lastError: null, refused: 0 });
  expect(patient(here, patientId)).toMatchObject({ name: 'Asha K' });
});

test('refused records that cannot be settled are listed, without free text from the server', async () => {
  const ctx = await here.as(MEERA);
  const refuse = async (aggregateType: 'patient-payment' | 'cash-drawer-count', payload: object, reason: string) => {
    const id = randomUUID();
    const made = { id, aggregateId: id, aggregateType, type: 'Made', schemaVersion: 1, baseVersion: 0, payload };
    const occurredAt = new Date().toISOString();
    await here.store.unitOfWork.run(tx => tx.changes.append({ ...ctx, ...made, occurredAt }));
    await here.syncStore.markRefused(id, reason);
  };
  await refuse('patient-payment', { amountPaise: 5000 }, 'OVER_THE_TOP');
  await refuse('cash-drawer-count', { labBusinessDay: '2026-11-08' }, 'Ravi paid 50 rupees');
  expect(await list()).toMatchObject([
    { invoicing: { refused: 'patient-payment', patientInvoiceNumber: null, amountPaise: 5000, reasonCode: 'OVER_THE_TOP' } },
    { finance: { refused: 'cash-drawer-count', amountPaise: null, labBusinessDay: '2026-11-08', reasonCode: null } },
  ]);
  const [{ id } = { id: '' }] = await list();
  await expect(settle(id, 'keep-current', { expected: null })).rejects.toMatchObject({ code: 'NOT_A_PATIENT_CHANGE' });
});
