// Makes a long log of changes, like the log of a lab's server, for benchmarks. A few visits are recorded once, then copied with
// new ids.
import { randomUUID } from 'node:crypto';
import type { SyncedEntry } from '@orvane/contracts';
import { setUpTestComputer, type TestComputer } from '../../../src/core/sync/test/enrol.ts';
import { DEMO_PASSWORD, demoId, demoSetup } from '../../lab-server/src/demo/index.ts';
import { startLabServer } from '../../lab-server/src/index.ts';

const MANAGER = demoId('staff', 'anjali');
const CHANNEL = demoId('channel', 'walk-in');
const DIFFERENT_VISITS = 16;
const TESTS_OF_A_VISIT = 4;
const FIRST_ENTRY_AT = Date.parse('2025-09-08T04:30:00.000Z');
const UUID = /[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/g;

let made = 0;
/** Creates ids that increase with time, like those of real records. The newest records are then close together in every index. */
const nextId = () => `01981d2c-5a00-7000-8000-${(++made).toString(16).padStart(12, '0')}`;

/**
 * Returns the given number of made-up log entries. They record visits, from the patient's registration to the released reports.
 * The last visit may be incomplete.
 */
export async function makeLabLog(count: number): Promise<SyncedEntry[]> {
  const { visits, drawn } = await differentVisits();
  const log: SyncedEntry[] = [];
  for (let visit = 0; log.length < count; visit++) {
    // Every record of a copied visit gets a new id. The ids of the lab's setup and staff stay the same.
    const fresh = new Map<string, string>();
    const renewed = (id: string) => {
      if (!drawn.has(id)) return id;
      const next = fresh.get(id) ?? nextId();
      fresh.set(id, next);
      return next;
    };
    const entries: SyncedEntry[] = JSON.parse((visits[visit % visits.length] ?? '[]').replace(UUID, renewed));
    for (const entry of entries) log.push(atItsPlace(entry, log.length + 1));
  }
  return log.slice(0, count);
}

/**
 * Gives a copied log entry its own time, position and invoice number. The entries of the benchmark's log are one second apart.
 */
function atItsPlace(entry: SyncedEntry, place: number): SyncedEntry {
  const at = new Date(FIRST_ENTRY_AT + place * 1000).toISOString();
  const payload =
    entry.type === 'PatientInvoiceIssued' ? { ...(entry.payload as object), number: numberOf(place) } : entry.payload;
  return { ...entry, payload, serverSeq: String(place), occurredAt: at, receivedAt: at };
}

const numberOf = (place: number) => `A-080925-1000-${String(place).padStart(6, '0')}`;

/**
 * Records a few made-up visits with different tests. `makeLabLog` fills its log with copies of them. Returns each visit's entries
 * as JSON, and the ids that each copy must replace.
 */
async function differentVisits(): Promise<{ visits: string[]; drawn: Set<string> }> {
  const server = await startLabServer({ file: null, setup: demoSetup });
  const drawn = new Set<string>();
  const next = () => {
    const id = randomUUID();
    drawn.add(id);
    return id;
  };
  const computer = await setUpTestComputer(server, { ids: { next } });
  await computer.session.login('anjali', DEMO_PASSWORD);
  await computer.sync.runOnce();
  const tests = server.lab.setup.tests.map(({ id }) => id);
  await server.close();

  const visits: string[] = [];
  let written = 0;
  for (let visit = 0; visit < DIFFERENT_VISITS; visit++) {
    await visitOf(computer, tests.slice(visit * TESTS_OF_A_VISIT, (visit + 1) * TESTS_OF_A_VISIT));
    const entries = computer.store.outbox.pending();
    const logged = entries
      .slice(written)
      .map(entry => ({ ...entry, origin: 'computer', skippable: false, receivedAt: entry.occurredAt }));
    written = entries.length;
    visits.push(JSON.stringify(logged));
  }
  await computer.close();
  return { visits, drawn };
}

async function visitOf(desk: TestComputer, testIds: readonly string[]): Promise<void> {
  const ctx = await desk.as(MANAGER);
  const { lab } = desk.store.tx;
  const { patientId } = await desk.registerPatient.execute(ctx, {
    name: 'Asha Menon',
    sex: 'female',
    age: { value: 42, unit: 'years' },
    phone: '98470 00000',
    address: '14 Jetty Road',
  });
  const { patientInvoiceId } = await desk.invoicing.place(ctx, {
    patientId,
    patientInvoiceChannelId: CHANNEL,
    clientId: null,
    patientInvoiceDoctorId: null,
    patientInvoiceDoctorName: 'Dr Nila',
    tags: [],
    items: testIds.map(itemId => ({ kind: 'test', itemId, priority: 'routine', tags: [] })),
    discount: null,
    serviceChargePaise: null,
    patientPayments: [{ modeCode: 'cash', amountPaise: 10_000 }],
  });
  for (const test of lab.ordersOfPatientInvoice(patientInvoiceId).flatMap(order => order.tests)) {
    const labTestId = test.id;
    const latest = () => ({ labTestId, expectedLatestId: lab.records(labTestId).at(-1)?.id ?? null });
    const results = test.content.parameters
      .filter(({ resultType }) => resultType === 'number')
      .map(({ code }) => ({ code, value: '12', calculatedOverride: false, markOverride: null }));
    await desk.lab.collect(ctx, { labTestIds: [labTestId], collectedBy: MANAGER, collectedAt: new Date().toISOString() });
    if (results.length === 0) continue;
    await desk.lab.save(ctx, { ...latest(), results, remark: '' });
    await desk.lab.submit(ctx, { tests: [latest()] });
    await desk.lab.approve(ctx, { tests: [latest()], secret: DEMO_PASSWORD });
  }
}
