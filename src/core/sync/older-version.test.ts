// Tests a lab during an update. In the older version, a patient's sex had another field name, and one computer still uses that
// version.
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildOutboxEntry, parsePatientState } from '@orvane/application';
import { EVENT_TYPES, type EventTypeInfo } from '@orvane/contracts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DEMO_PASSWORD, demoId, demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../dev/lab-server/src/index.ts';
import { patientDetails } from '../../../packages/application/test/a-patient.ts';
import { setUpTestComputer, type TestComputer } from './test/enrol.ts';

const MANAGER = demoId('staff', 'anjali');
/**
 * Clean-up steps, which `afterEach` runs in reverse order. The server and the computers are thus
 * closed before the folder with the server's file is deleted, and the event types are restored
 * last.
 */
const closing: (() => unknown)[] = [];

beforeEach(() => {
  // The original types are kept before `Object.assign` replaces them, because `EVENT_TYPES` is one
  // shared object and a later test would otherwise start with version 2.
  const { PatientRegistered, PatientDetailsUpdated, SnapshotRevised } = EVENT_TYPES;
  closing.push(() => Object.assign(EVENT_TYPES, { PatientRegistered, PatientDetailsUpdated, SnapshotRevised }));
  const upcasters: EventTypeInfo['upcasters'] = {
    // Turns a payload of version 1 into one of version 2 by moving `gender` to `sex`. It reverses
    // `olderDetails`.
    1: payload => {
      const { gender, ...details } = payload as ReturnType<typeof olderDetails>;
      return { ...details, sex: gender };
    },
  };
  Object.assign(EVENT_TYPES, {
    PatientRegistered: { ...PatientRegistered, version: 2, upcasters },
    PatientDetailsUpdated: { ...PatientDetailsUpdated, version: 2, upcasters },
    SnapshotRevised: { ...SnapshotRevised, version: 2 },
  });
});
afterEach(async () => {
  for (const close of closing.splice(0).reverse()) await close();
});

function olderDetails(name: string) {
  const { sex, ...details } = patientDetails(name);
  return { ...details, gender: sex };
}

async function start(file: string): Promise<LabServer> {
  const server = await startLabServer({ file, setup: demoSetup });
  closing.push(() => server.close());
  return server;
}

async function openSynced(server: LabServer): Promise<TestComputer> {
  const computer = await setUpTestComputer(server);
  // Registered before the first sync, so that the computer is closed even if that sync throws.
  closing.push(() => computer.close());
  await computer.sync.runOnce();
  return computer;
}

test('a patient sent before an update can be read after it, but a patient from a newer version can’t', () => {
  const told = { ...olderDetails('Asha'), id: 'asha', labId: 'lab', version: 4 };
  expect(parsePatientState({ ...told, schemaVersion: 1 })).toMatchObject(patientDetails('Asha'));
  // This state has the current field names too, so only its version, 3 instead of at most 2, can
  // be the reason for the refusal.
  expect(parsePatientState({ ...told, ...patientDetails('Asha'), schemaVersion: 3 })).toBeNull();
});

test('changes from a computer with an older version are accepted, passed on unchanged, and can be settled', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'older-version-'));
  closing.push(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'lab.jsonl');
  const server = await start(file);
  const [older, updated] = [await openSynced(server), await openSynced(server)];
  const asha = randomUUID();
  // Puts a change straight into the outbox, as the older version would have written it. Both
  // computers run in this process and share the changed `EVENT_TYPES`, so the older payload and
  // `schemaVersion` must be set by hand here.
  const write = (type: 'PatientRegistered' | 'PatientDetailsUpdated', id: string, name: string, schemaVersion = 1) =>
    older.store.unitOfWork.run(tx => {
      const baseVersion = type === 'PatientRegistered' ? 0 : 1;
      const ctx = { ...older.enrolled, actorId: MANAGER };
      const entry = buildOutboxEntry(ctx, randomUUID(), 'patient', id, type, olderDetails(name), new Date(), baseVersion);
      tx.changes.append({ ...entry, schemaVersion });
    });

  // There is no upcaster for version 0, so this registration is turned away. It must not hold up
  // Asha's, which is sent in the same sync.
  await write('PatientRegistered', randomUUID(), 'Of a version that nobody knows', 0);
  await write('PatientRegistered', asha, 'Asha');
  await older.sync.runOnce();
  expect(await older.sync.status()).toMatchObject({ pending: 0, turnedAway: [{ reason: 'INVALID_PAYLOAD', count: 1 }] });
  // Pulls directly through the transport, to see the entry before the computer converts it. The
  // array must match in length too, so the refused registration wasn't passed on.
  const { entries } = await updated.transport.pull('0', 200);
  expect(entries).toMatchObject([{ aggregateId: asha, schemaVersion: 1, payload: olderDetails('Asha') }]);

  server.lab.announce('catalog');
  await updated.sync.runOnce();
  expect(await updated.sync.status()).toMatchObject({ lastError: null });
  const held = updated.store.tx.patients.findById(asha);
  expect(held).toMatchObject(patientDetails('Asha'));
  // Only narrows the type, because the expectation above already fails without a patient.
  if (!held) return;
  const typed = { ...held, birth: undefined, age: { value: 36, unit: 'years' }, name: 'Asha K' } as const;
  await updated.updatePatientDetails.execute(await updated.as(MANAGER), asha, { version: 1, details: held }, typed);
  await updated.sync.runOnce();

  // This change is still based on version 1, but the other computer's edit has made version 2 on
  // the server. That causes the conflict which is settled below.
  await write('PatientDetailsUpdated', asha, 'Asha Kumari');
  await older.sync.runOnce();
  await older.session.login('anjali', DEMO_PASSWORD);
  const permissions = ['sync-conflicts.resolve', 'patients.write'];
  const manager = await older.as(MANAGER);
  const conflict = (await older.conflicts.list(manager, permissions)).find(({ kind }) => kind === 'conflict');
  const { state } = (await older.conflicts.current(manager, permissions, conflict?.id ?? '')) ?? {};
  // Names the version that the manager has seen, here 2, on top of which `apply-mine` puts the
  // older computer's change.
  const expected = state ? { version: state.version, details: state } : null;
  await older.conflicts.execute(manager, conflict?.id ?? '', 'apply-mine', { permissions, expected });
  await older.sync.runOnce();

  await server.close();
  // A new server reads the same file, so the older payloads must also be readable from the stored
  // log. Version 3 counts the registration, the edit and the settled change.
  const { log } = (await start(file)).lab;
  expect(log.patient(asha)?.state).toMatchObject({ ...patientDetails('Asha Kumari'), version: 3 });
});
