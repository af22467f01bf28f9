/*
 * Checks how a computer takes over entries from the server's log. A test usually makes real
 * changes on one computer, turns them into log entries with `logged`, and has a second computer
 * apply them as a page with a new sync position. It then compares the stored records, the position
 * and what is still wanted or refused. The tests hold the sync store to a few rules: a page is
 * stored completely or not at all, repeated entries change nothing, and an unsent local change
 * isn't overwritten.
 */
import { readFileSync } from 'node:fs';
import { type ChangeEntry, EVENT_TYPES, type SyncedEntry, syncedEntrySchema } from '@orvane/contracts';
import { registerPatient } from '@orvane/domain';
import { afterEach, describe, expect, test } from 'vitest';
import { patientDetails } from '../../../packages/application/test/a-patient.ts';
import { draftOf, openTestLab, type TestLab } from '../../../packages/application/test/lab.ts';
import { id, LAB, TESTS } from '../../../packages/application/test/small-lab.ts';
import { SqliteSyncStore } from './sync-store.ts';

/**
 * A test may open several computers. `splice(0)` empties the list while closing them, so none is
 * closed again after the next test.
 */
const open: TestLab[] = [];
afterEach(() => {
  for (const lab of open.splice(0)) lab.close();
});

function openComputer() {
  const lab = openTestLab();
  open.push(lab);
  return { ...lab, sync: new SqliteSyncStore(lab.store.db, lab.store.unitOfWork, lab.clock, '1.0.0') };
}

/**
 * Shared by all tests and not reset, so each logged entry gets a higher `serverSeq` than the one
 * before, unless a test sets its own. The position passed to `applyPulled` is independent of it.
 */
let position = 0;
/** Turns a change into an entry of the server's log. */
const logged = (entry: ChangeEntry, fields: Partial<SyncedEntry> = {}): SyncedEntry => ({
  ...entry,
  origin: 'computer',
  skippable: false,
  serverSeq: String(++position),
  receivedAt: entry.occurredAt,
  ...fields,
});

/** The tables with the lab's records, which must be the same on all computers. */
const RECORDS = ['patient', 'patient_invoice', 'patient_invoice_item', 'patient_invoice_event', 'patient_order', 'lab_test'];
/**
 * Picks only the tables in `RECORDS`, so differences elsewhere, such as in what a computer still
 * has to send, don't fail the comparison.
 */
const recordsOf = (lab: TestLab) => {
  const rows = lab.rows();
  return Object.fromEntries(RECORDS.map(table => [table, rows[table]]));
};

/** Registers a patient with a paid invoice on one computer, and returns the log entries. */
async function aVisit() {
  const counter = openComputer();
  const patientId = await counter.register();
  const { patientInvoiceId } = await counter.place(
    draftOf(patientId, [TESTS.haemoglobin, TESTS.glucose], { patientPayments: [{ modeCode: 'cash', amountPaise: 5000 }] }),
  );
  // Nothing marks these changes as sent, so they are still pending on `counter` when a test gives
  // it the same entries back.
  return { counter, patientId, patientInvoiceId, entries: counter.store.outbox.pending().map(entry => logged(entry)) };
}

test('another computer stores the same records exactly once, however often it pulls them', async () => {
  const { counter, entries } = await aVisit();
  const other = openComputer();
  await other.sync.applyPulled(entries, '4');
  await other.sync.applyPulled(entries, '4');
  expect(recordsOf(other)).toEqual(recordsOf(counter));

  const before = recordsOf(counter);
  // The log also returns a computer's own changes. They are already included in its records, so
  // applying them must change nothing.
  await counter.sync.applyPulled(entries, '4');
  expect(recordsOf(counter)).toEqual(before);
});

/**
 * The server's log keeps old records forever, and a computer that can't read one stops syncing. If this test fails after you
 * changed a record type, give the type a new version in `EVENT_TYPES`, with a step that updates the old version. Don't just make
 * the new field optional: computers without the update would drop it, and their next edit would delete it for everyone.
 */
test('a new computer can read the first version of every record type', async () => {
  // The file has one entry on each line. Without `trim`, a line break at its end would give an
  // empty last line, which `JSON.parse` rejects.
  const lines = readFileSync(new URL('./first-records.jsonl', import.meta.url), 'utf8')
    .trim()
    .split('\n');
  // All lines are applied to this one computer, so their order in the file counts: an entry can
  // build on records from the lines above it.
  const { sync } = openComputer();
  const types: string[] = [];
  // Errors are collected by type instead of ending the loop, so one run shows every type that can
  // no longer be read.
  const failed: Record<string, unknown> = {};
  for (const line of lines) {
    const entry = syncedEntrySchema.parse(JSON.parse(line));
    types.push(entry.type);
    await sync.applyPulled([entry], entry.serverSeq).catch(error => {
      failed[entry.type] = error;
    });
  }
  expect(failed).toEqual({});
  const reachComputers = Object.entries(EVENT_TYPES).filter(([, type]) => type.origin === 'computer' || type.sentToComputers);
  // This compares order and number too. A new type that reaches computers needs exactly one line
  // in the file, at the same place as in `EVENT_TYPES`.
  expect(types).toEqual(reachComputers.map(([type]) => type));
});

/**
 * An edit of a patient sends all details. If you add a field, raise both versions here: computers without the update would
 * otherwise drop the field and delete it for everyone.
 */
test('new patient details need a new version of the record types that send them', () => {
  const { event } = registerPatient({ id: id(1), labId: LAB }, patientDetails('Ravi'));
  const { PatientRegistered, PatientDetailsUpdated } = EVENT_TYPES;
  const versions = [PatientRegistered.version, PatientDetailsUpdated.version];
  // Versions and field names are compared together, so a failure shows them side by side. The
  // order of the fields counts as well.
  expect([versions, Object.keys(event.payload)]).toEqual([
    [1, 1],
    ['name', 'sex', 'birth', 'phone', 'address'],
  ]);
});

test('if one entry of a page can’t be read, nothing of the page is stored, and the next pull starts with it again', async () => {
  const { entries } = await aVisit();
  const other = openComputer();
  // An empty page only moves the position, here to 9, so that the test can later tell an unchanged
  // position from one that was never set.
  await other.sync.applyPulled([], '9');
  const before = other.rows();
  // Only the last entry is broken. The ones before it can be applied, so the test would notice if
  // they were kept after the error.
  const broken = entries.map((entry, place) =>
    place === entries.length - 1 ? { ...entry, payload: { amountPaise: -1 } } : entry,
  );
  await expect(other.sync.applyPulled(broken, '12')).rejects.toMatchObject({
    name: 'SyncIntegrityError',
    code: 'INVALID_PAYLOAD',
  });
  expect(other.rows()).toEqual(before);
  expect(await other.sync.getCursor()).toBe('9');
});

test('the sync position only moves forward, even past the largest safe integer', async () => {
  const { sync } = openComputer();
  const reached: string[] = [];
  // As text, `2` comes after `10`, and as a JavaScript number, 9007199254740993 is rounded to
  // 9007199254740992. The last position is 2 to the power of 128, too large for a 64-bit integer
  // in SQLite. So the positions have to be compared as whole numbers of any length.
  for (const position of ['9', '10', '2', '9007199254740993', '9007199254740992', '340282366920938463463374607431768211456']) {
    await sync.applyPulled([], position);
    reached.push(await sync.getCursor());
  }
  const [big, bigger] = ['9007199254740993', '340282366920938463463374607431768211456'];
  expect(reached).toEqual(['9', '10', '10', big, big, bigger]);
});

describe('a change of a patient from the server', () => {
  // `baseVersion` is the version that the edit was made on, so applying it leads to `baseVersion +
  // 1`. The id depends on it too, so edits of different versions count as different entries.
  const edit = (patientId: string, baseVersion: number, name = 'Pulled'): ChangeEntry => ({
    id: id(500 + baseVersion),
    labId: LAB,
    labComputerId: id(12),
    actorId: id(21),
    aggregateType: 'patient',
    aggregateId: patientId,
    type: 'PatientDetailsUpdated',
    schemaVersion: 1,
    baseVersion,
    payload: patientDetails(name),
    occurredAt: '2025-03-10T10:00:00.000Z',
  });
  const update = (...change: Parameters<typeof edit>) => logged(edit(...change));

  /** Registers a patient at version 1, and marks the registration as sent. */
  async function aPatient() {
    const computer = openComputer();
    const patientId = await computer.register();
    // An unsent registration would make the computer leave the patient alone, and the pulled edits
    // in these tests would have no effect.
    for (const entry of computer.store.outbox.pending()) await computer.sync.markSent(entry.id);
    // `name` is a function so that each call reads the stored patient again.
    return { ...computer, patientId, name: () => computer.store.tx.patients.findById(patientId)?.name };
  }

  test('is applied to the version before it, is skipped if already included, and stops the page if a version is missing', async () => {
    const { sync, patientId, name } = await aPatient();
    // The patient is at version 1. An edit of version 0 leads to version 1, which is already
    // reached, so it is skipped. The edit of version 1 leads to 2, but an edit of version 3 can't
    // follow, because the step from 2 to 3 is missing.
    await sync.applyPulled([update(patientId, 0, 'Included')], '1');
    expect(name()).toBe('Ravi');
    await sync.applyPulled([update(patientId, 1)], '2');
    expect(name()).toBe('Pulled');
    await expect(sync.applyPulled([update(patientId, 3)], '3')).rejects.toMatchObject({ code: 'SYNC_GAP' });
  });

  test('doesn’t touch a patient with an unsent change here, or one waiting behind a refused change', async () => {
    const { sync, patientId, name, store } = await aPatient();
    // Adds only the change and leaves the patient record as it is, so the name stays `Ravi` unless
    // a pulled edit replaces it. The ids from 900 keep local changes apart from pulled ones.
    const change = (baseVersion: number) =>
      store.unitOfWork.run(tx => tx.changes.append({ ...edit(patientId, baseVersion), id: id(900 + baseVersion) }));
    await change(1);
    await change(2);
    // In the first round both changes are unsent. In the second, 901 is refused and 902 still
    // waits behind it. The edit of version 7 would be a gap for any other patient, but here the
    // page must pass.
    for (const waiting of [() => {}, () => sync.markRefused(id(901), 'ACTOR_DEACTIVATED')]) {
      await waiting();
      await sync.applyPulled([update(patientId, 1), update(patientId, 7)], '2');
      expect(name()).toBe('Ravi');
    }
  });

  test('replaces an edit that the server refused, which can still be settled', async () => {
    const { sync, patientId, store } = await aPatient();
    const held = () => store.tx.patients.findById(patientId);
    const registered = held();
    // Saves the edited record and its change in one unit of work, as version 2 made from version
    // 1.
    await store.unitOfWork.run(tx => {
      if (registered) tx.patients.save({ ...registered, name: 'Refused', version: 2 });
      tx.changes.append({ ...edit(patientId, 1), id: id(900) });
    });
    await sync.markRefused(id(900), 'ACTOR_DEACTIVATED');
    // This edit leads only to version 1, which the refused edit was built on, so it is no reason
    // to replace the local record.
    await sync.applyPulled([update(patientId, 0)], '1');
    expect(held()).toMatchObject({ name: 'Refused', version: 2 });
    // The second change follows a version that was skipped while the edit was unsent.
    for (const baseVersion of [1, 4]) {
      // The refused edit is local version 2, yet the server's edit of version 1 replaces it and
      // also becomes version 2. The edit of version 4 is then accepted without versions 3 and 4,
      // and the patient ends at version 5.
      await sync.applyPulled([update(patientId, baseVersion, `Corrected ${baseVersion}`)], '2');
      expect(held()).toMatchObject({ name: `Corrected ${baseVersion}`, version: baseVersion + 1 });
    }
    // Replacing the record doesn't remove the refused change, which still has to be settled.
    expect(await sync.counts()).toMatchObject({ refused: 1 });
  });
});

test('a payment on an invoice that isn’t stored here is kept, and the whole invoice is fetched again', async () => {
  const { counter, entries } = await aVisit();
  const other = openComputer();
  // The payment is pulled without the entries for the patient and the invoice that it belongs to.
  const payment = entries.filter(({ type }) => type === 'PatientPaymentTaken');
  await other.sync.applyPulled(payment, '9');
  const wanted = await other.sync.wantedRecords(50);
  expect(wanted).toEqual([{ aggregateType: 'patient-payment', aggregateId: payment[0]?.aggregateId }]);
  // The fetched entries include the payment that was pulled before. The comparison below shows
  // that it isn't stored twice, and the position stays at 9, because fetching a record isn't
  // progress in the log.
  for (const ref of wanted) await other.sync.applyFetched(ref, entries);
  expect(await other.sync.wantedRecords(50)).toEqual([]);
  expect(recordsOf(other)).toEqual(recordsOf(counter));
  expect(await other.sync.getCursor()).toBe('9');
});

test('an entry of an unknown type is skipped only if the server allows it', async () => {
  const { sync } = openComputer();
  const { entries } = await aVisit();
  // `logged` sets `skippable` to false, so the first attempt must fail. The same entry with
  // `skippable: true` passes, and the position moves beyond it.
  const unknown = entries.slice(0, 1).map(entry => ({ ...entry, type: 'PatientMerged' }));
  await expect(sync.applyPulled(unknown, '2')).rejects.toMatchObject({ name: 'UpgradeRequiredError' });
  await sync.applyPulled(
    unknown.map(entry => ({ ...entry, skippable: true })),
    '2',
  );
  expect(await sync.getCursor()).toBe('2');
});

test('a snapshot is stale if it is missing, can’t be read, or the log names another revision', async () => {
  const { sync, store } = openComputer();
  expect(await sync.staleSnapshots()).toEqual(new Set());
  const revised = (snapshot: string, revision: string): SyncedEntry => ({
    id: id(950),
    labId: LAB,
    labComputerId: null,
    actorId: null,
    aggregateType: 'snapshot',
    aggregateId: id(951),
    type: 'SnapshotRevised',
    schemaVersion: 1,
    baseVersion: 0,
    payload: { snapshot, revision },
    occurredAt: '2025-03-10T10:00:00.000Z',
    origin: 'server',
    skippable: false,
    serverSeq: '1',
    receivedAt: '2025-03-10T10:00:00.000Z',
  });
  // The log names the revision that this computer already has, so `invoicing` stays current, while
  // `catalog` gets a different one. `weather` isn't a snapshot known here and must not be
  // reported.
  const held = String(await sync.invoicingRevision());
  await sync.applyPulled([revised('invoicing', held), revised('catalog', 'another'), revised('weather', '1')], '1');
  expect(await sync.staleSnapshots()).toEqual(new Set(['catalog']));
  // Column and body name the same revision, so they don't contradict each other. The snapshot is
  // unreadable because the body has nothing but the revision, and it then counts as stale although
  // no log entry mentioned it.
  store.db.exec(`UPDATE report_setup SET revision = 'newer', body = '{"revision":"newer"}'`);
  expect(await sync.patientInvoiceReportSetupRevision()).toBeNull();
  expect(await sync.staleSnapshots()).toEqual(new Set(['catalog', 'reportSetup']));
});
