/*
 * Each test starts from a fresh store and a `SqliteFlags` on its database, then writes flags and
 * settlements and reads back which flags are open and which record each one shows. The first two
 * tests cover which settlement counts when several exist for one flag. The last two follow a flag
 * to its record, also through another flag, and check that a record that can't be found gives null
 * or is left out.
 */
import type { FlagRaised } from '@orvane/contracts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { SqliteFlags } from './flags.ts';
import { TABLE_OF } from './holding.ts';
import { AT, change, invoice, order, payment, record, submit } from './records.fixture.ts';
import { SqliteSyncStore } from './sync-store.ts';

let store: TestStore;
let flags: SqliteFlags;
beforeEach(() => {
  store = openTestStore();
  flags = new SqliteFlags(store.db);
});
afterEach(() => store.close());

const raise = (flagId: string, fields: Partial<FlagRaised> = {}) =>
  flags.saveFlag({
    flagId,
    code: 'OVERPAID',
    area: 'money',
    aggregateType: 'patient-payment',
    aggregateId: 'payment-1',
    unitId: null,
    detail: {},
    raisedAt: AT,
    ...fields,
  });
const settledBy = (flagId: string) => flags.find(flagId)?.settled?.by;

test('the earliest settlement that counts closes a flag, even if it reached this computer later', () => {
  raise('flag');
  flags.settle('late', 'flag', 'asha', 'Paid back', '2026-11-08T10:00:00.000Z');
  expect(settledBy('flag')).toBe('asha');
  // With its offset, 14:30+05:30 is 09:00 UTC, an hour before the settlement at 10:00 UTC.
  // Compared as text it would seem later, so the two times must be compared as instants.
  flags.saveFlagSettlement('early', 'binu', { flagId: 'flag', note: 'Paid back' }, '2026-11-08T14:30:00.000+05:30', null);
  expect(settledBy('flag')).toBe('binu');
  // The same settlement arrives again with the same id and is stored only once.
  flags.saveFlagSettlement('early', 'chitra', { flagId: 'flag', note: 'Paid back' }, AT, true);
  expect(settledBy('flag')).toBe('binu');
});

test('a settlement refused by the server does not count, unless it was made on the web', async () => {
  raise('flag');
  flags.settle('here', 'flag', 'asha', 'Paid back', AT);
  // The refusal below is recorded against a change in the outbox, so the settlement needs one with
  // its own id, `here`.
  await store.unitOfWork.run(tx => tx.changes.append(change('here', 'flag', 'flag')));
  const sync = new SqliteSyncStore(store.db, store.unitOfWork, { now: () => new Date(AT) }, '1.0.0');
  await sync.markRefused('here', 'ACTOR_NOT_PERMITTED');
  expect(flags.open().map(({ id }) => id)).toEqual(['flag']);

  const onFlag = { aggregateType: 'flag', aggregateId: 'flag', code: 'ACTOR_DEACTIVATED', area: 'money' };
  flags.saveFlagSettlement('elsewhere', 'binu', { flagId: 'flag', note: 'Done' }, AT, null);
  expect(settledBy('flag')).toBe('binu');
  // The notice names the settlement in upper case although it was stored in lower case, so ids
  // must match regardless of case.
  raise('notice', { ...onFlag, detail: { settlementId: 'ELSEWHERE' } });
  expect(settledBy('flag')).toBeUndefined();

  flags.saveFlagSettlement('web', 'chitra', { flagId: 'flag', note: 'Done' }, AT, true);
  // The same kind of notice has no effect here, because `permitted` is true for this settlement.
  raise('second notice', { ...onFlag, detail: { settlementId: 'web' } });
  expect(settledBy('flag')).toBe('chitra');
});

test('flags are listed newest first, each with its record; a flag on a flag shows the record of that flag', () => {
  const { patientInvoices, lab } = store.tx;
  const placed = invoice('invoice-1');
  patientInvoices.savePatientInvoice(placed);
  patientInvoices.addPatientInvoiceEvent(payment('payment-1', 'invoice-1'));
  lab.saveOrder(order('order-1', 'invoice-1'));
  lab.addRecord(record('submitted', 'order-1-test', submit('collected')));

  raise('b');
  raise('a', { area: 'weather' });
  raise('on a flag', { aggregateType: 'flag', aggregateId: 'a', raisedAt: '2026-11-08T10:00:00.000Z' });
  // The look-up passes through one flag only. This flag is on `on a flag`, which is itself on a
  // flag, so it gets no record and is absent from the map below.
  raise('too deep', { aggregateType: 'flag', aggregateId: 'on a flag', raisedAt: '2026-11-07T10:00:00.000Z' });
  raise('on a test', { aggregateType: 'lab-test-log', aggregateId: 'submitted', raisedAt: '2026-11-06T10:00:00.000Z' });
  raise('unknown', { aggregateType: 'constructor', raisedAt: '2026-11-05T10:00:00.000Z' });

  const all = flags.all();
  // `a` and `b` were raised at the same time, so their ids decide the order, not the order in
  // which they were stored.
  expect(all.map(({ id }) => id)).toEqual(['on a flag', 'a', 'b', 'too deep', 'on a test', 'unknown']);
  expect(flags.find('a')?.area).toBe('sync');
  const onInvoice = { kind: 'patient-invoice', patientInvoiceId: 'invoice-1', number: placed.number };
  expect(Object.fromEntries(flags.records(all))).toEqual({
    a: onInvoice,
    b: onInvoice,
    'on a flag': onInvoice,
    'on a test': { ...onInvoice, kind: 'lab-test', labTestId: 'order-1-test', testName: 'Blood sugar' },
  });
});

test('a flag on a record that this computer doesn’t have shows no record', () => {
  // `lab-test` and `lab-test-chain` have no look-up at all, and the others have one that finds no
  // row. Both cases must give null and not throw.
  const kinds = [...TABLE_OF.keys(), 'vendor-entry', 'vendor-entry-void', 'lab-test-chain'];
  expect(kinds.map(kind => flags.recordOf(kind, 'nowhere'))).toEqual(kinds.map(() => null));
});
