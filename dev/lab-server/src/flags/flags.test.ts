// Tests what two counters do to the same invoice without knowing of each other, and how users settle it online.
import { randomUUID } from 'node:crypto';
import type { PatientInvoiceDraft } from '@orvane/application';
import type { EventPayload, PayloadType, ServerFlag } from '@orvane/contracts';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { addCounter, type DemoCounter, openCounter } from '../../test/counter.ts';
import { writeRecord } from '../../test/write-record.ts';
import { demoId } from '../demo/index.ts';
import { raiseFlag } from './raise.ts';

/**
 * Both counters run on this fixed time. Its date is the business day that the records written by
 * hand below carry.
 */
const NOW = '2026-11-08T10:00:00+05:30';
const cash = (amountPaise: number) => ({ modeCode: 'cash', amountPaise });
const reason = 'Wrong test';

/**
 * The tests share one lab and run in order. The test about settlements looks for a flag that the
 * first test raised, so it can't run alone.
 */
let lab: DemoCounter;
let other: Awaited<ReturnType<typeof addCounter>>;
beforeAll(async () => {
  lab = await openCounter(NOW);
  other = await addCounter(lab.server, 'B', { now: () => new Date(NOW) });
});
afterAll(async () => {
  await other.close();
  await lab.close();
});

/** Places an invoice, and syncs it to both counters. */
async function shared(shortCode: string, paid: PatientInvoiceDraft['patientPayments'] = [], discountBp = 0): Promise<string> {
  // 2000 basis points are 20 percent, which takes 7000 off a price of 35,000. Zero means no
  // discount at all.
  const discount = discountBp ? ({ kind: 'percent', basisPoints: discountBp, reasonCode: null, note: null } as const) : null;
  const patientInvoiceId = await lab.place(await lab.register(), [shortCode], paid, { discount });
  await bothSync();
  return patientInvoiceId;
}

async function bothSync(): Promise<void> {
  // The order matters. The first counter's records reach the server before the second's, so when
  // the two contradict each other the flag falls on the second counter's record. The last sync
  // brings the second counter's records to the first.
  await lab.sync();
  await other.sync();
  await lab.sync();
}

/** The flags that were raised while the work was done, newest first. */
async function raisedBy(work: () => Promise<unknown>): Promise<ServerFlag[]> {
  // Flags from earlier tests remain on the server, so the ids are noted first and left out
  // afterwards. Only what this work caused is returned.
  const before = new Set((await lab.anjali.listServerFlags()).map(({ id }) => id));
  await work();
  await bothSync();
  return (await lab.anjali.listServerFlags()).filter(({ id }) => !before.has(id));
}

test('two counters take the same balance, and refund the same money', async () => {
  const [anjali, there] = [await lab.as('anjali'), await other.as('anjali')];
  const patientInvoiceId = await shared('CBC', [cash(10_000)]);
  // The test costs 35,000 and 10,000 is paid, so 25,000 is due. Each counter takes it before
  // hearing of the other. The first payment to arrive brings the balance to zero, which leaves the
  // second over by its full 25,000.
  const balance = { patientInvoiceId, ...cash(25_000) };
  const paidTwice = await raisedBy(async () => {
    await lab.core.invoicing.takePatientPayment(anjali, balance);
    await other.core.invoicing.takePatientPayment(there, balance);
  });
  expect(paidTwice).toMatchObject([
    { code: 'PATIENT_PAYMENT_EXCEEDS_BALANCE', area: 'money', aggregateType: 'patient-payment', detail: { overPaise: 25_000 } },
  ]);

  // Both counters now know of 10,000 and twice 25,000, together 60,000. The first refund returns
  // all of it, so nothing is left to cover the other counter's 20,000.
  const all = { patientInvoiceId, ...cash(60_000), reason };
  const refundedTwice = await raisedBy(async () => {
    await lab.core.invoicing.givePatientRefund(anjali, all);
    await other.core.invoicing.givePatientRefund(there, { ...all, amountPaise: 20_000 });
  });
  expect(refundedTwice).toMatchObject([{ code: 'PATIENT_REFUND_EXCEEDS_PAID', detail: { overPaise: 20_000 } }]);
});

test('a refused discount raises the amount that may be paid', async () => {
  // The discount brings 35,000 down to 28,000, which is paid in full. Once it is refused, the
  // missing 7000 is due again.
  const patientInvoiceId = await shared('CBC', [cash(28_000)], 2000);
  expect(await lab.anjali.listDiscountRequests()).toMatchObject([
    {
      patientInvoiceId,
      items: ['Complete blood count'],
      grossPaise: 35_000,
      discountPaise: 7000,
      requestedBy: 'Meera Chirakkal',
    },
  ]);
  expect(await lab.anjali.decideDiscount(patientInvoiceId, 'refused')).toEqual({ patientInvoiceId, decision: 'refused' });
  expect(await lab.anjali.listDiscountRequests()).toEqual([]);
  // A decision is final: a second one is rejected, even if it differs from the first.
  await expect(lab.anjali.decideDiscount(patientInvoiceId, 'approved')).rejects.toMatchObject({ code: 'NOT_PENDING' });
  // The counter must learn of the refusal before it takes the 7000, since until then it sees
  // nothing due.
  await lab.sync();
  const flags = await raisedBy(async () =>
    lab.core.invoicing.takePatientPayment(await lab.as('meera'), { patientInvoiceId, ...cash(7000) }),
  );
  expect(flags).toEqual([]);

  const cancelled = await shared('CBC', [], 2000);
  await lab.core.invoicing.cancel(await lab.as('anjali'), { patientInvoiceId: cancelled, reason });
  // Sends the cancellation to the server, which then no longer offers the discount for a decision.
  await lab.sync();
  await expect(lab.anjali.decideDiscount(cancelled, 'approved')).rejects.toMatchObject({ code: 'NOT_FOUND' });
});

test('a test worked on by two computers waits until a user chooses the valid work', async () => {
  const patientInvoiceId = await shared('CBC');
  const collectedBy = demoId('staff', 'jomon');
  const labTestIds = lab.store.tx.lab.ordersOfPatientInvoice(patientInvoiceId).flatMap(({ tests }) => tests.map(({ id }) => id));
  const [labTestId = ''] = labTestIds;
  // There is nothing to choose yet. The same call fails with another code further down, once the
  // test is split.
  await expect(lab.anjali.chooseLabTestChain(labTestId, randomUUID())).rejects.toMatchObject({ code: 'TEST_NOT_SPLIT' });
  // Both computers collect the same sample without a sync in between, so each writes a first
  // record for the test. The one that arrives second gets the flag. Neither chain has a released
  // result, hence the zero.
  const flags = await raisedBy(async () => {
    for (const { core, as } of [lab, other])
      await core.lab.collect(await as('jomon'), { labTestIds, collectedBy, collectedAt: NOW });
  });
  expect(flags).toMatchObject([{ code: 'LAB_TWO_CHAINS', area: 'lab', detail: { releasedChains: 0 } }]);

  // After the syncs the store holds both records. Each is the only one in its chain and therefore
  // also its head, the id by which a chain is chosen.
  const heads = lab.store.tx.lab.records(labTestId).map(({ id }) => id);
  const [chosen = '', setAside = ''] = heads;
  await expect(lab.anjali.chooseLabTestChain(labTestId, randomUUID())).rejects.toMatchObject({ code: 'NOT_A_CHAIN_HEAD' });
  expect(await lab.anjali.chooseLabTestChain(labTestId, chosen)).toEqual({
    labTestId,
    chosenHeadId: chosen,
    supersededHeadIds: [setAside],
  });
  await lab.sync();
  // The choice reaches the counter with the sync, and the test is whole again.
  expect((await lab.core.lab.test(await lab.as('rekha'), labTestId)).chains).toBeNull();
});

/** Sends an entry from this counter that the application itself would not write. */
async function push<Type extends PayloadType>(type: Type, payload: EventPayload<Type>, username = 'suresh', own?: string) {
  const writer = { labComputerId: lab.labComputerId, staffId: demoId('staff', username) };
  // Writes straight into the server's lab, past the checks of the application on the counter. The
  // last argument is given just for a settlement, which has to carry the id of the flag it
  // settles.
  return writeRecord(lab.server.lab, writer, type, payload, own);
}

test('a drawer count is compared with the amount that the server calculates', async () => {
  await shared('CBC', [cash(35_000)]);
  const suresh = await lab.as('suresh');
  // Read before the count below, and out of date after it: once 500 is counted, that is the amount
  // the server expects in the drawer.
  const { expectedPaise } = await lab.core.finance.drawerNow(suresh);
  const count = { countedPaise: 500, reason: 'Emptied', checkedById: null };
  expect(await raisedBy(() => lab.core.finance.countCash(suresh, count))).toEqual([]);
  // States the old amount as expected, as a computer would that missed the count before. The
  // server's 500 differs, so the record is flagged with both amounts.
  const wrong = { ...count, expectedPaise, labBusinessDay: '2026-11-08' };
  expect(await raisedBy(() => push('CashDrawerCounted', wrong))).toMatchObject([
    { code: 'EXPECTED_MISMATCH', area: 'cash', detail: { statedPaise: expectedPaise, serverPaise: 500 } },
  ]);
});

test('only the first settlement by a user with the permission counts', async () => {
  const flags = await lab.anjali.listServerFlags();
  const { id: flagId = '', aggregateId = '' } = flags.find(({ code }) => code === 'PATIENT_PAYMENT_EXCEEDS_BALANCE') ?? {};
  const faiz = await lab.desk.as('faiz');
  // This user can't see flags about money, so the flag looks as if it didn't exist.
  await expect(faiz.settleServerFlag(flagId, 'Seen')).rejects.toMatchObject({ code: 'NOT_FOUND' });
  // Written directly, the settlement is stored all the same. The server answers with a second
  // flag, which points to the first one and takes over its area.
  const sneaked = await raisedBy(() => push('FlagSettled', { flagId, note: 'Nothing to see' }, 'faiz', flagId));
  expect(sneaked).toMatchObject([{ code: 'ACTOR_NOT_PERMITTED', area: 'money', aggregateType: 'flag', aggregateId: flagId }]);

  // The unpermitted settlement came earlier, but it is passed over when the server looks for the
  // one that counts.
  const settled = await lab.anjali.settleServerFlag(flagId, 'Paid back at the counter');
  expect(settled).toMatchObject({ settledBy: demoId('staff', 'anjali'), note: 'Paid back at the counter' });
  // Settling again changes nothing: the caller gets the flag back with the first user's name and
  // note.
  expect(await (await lab.desk.as('meera')).settleServerFlag(flagId, 'I too')).toEqual(settled);
  await lab.sync();
  expect(await lab.core.flags.forRecord(await lab.as('anjali'), 'patient-payment', aggregateId)).toMatchObject([
    { id: flagId, settled: { note: 'Paid back at the counter' } },
  ]);
});

test('an opening balance of a vendor voided without permission is stored, and gets a flag', async () => {
  const vendorId = demoId('vendor', 'Malabar Reagents');
  const opening = { vendorId, asOf: '2026-11-01', amountPaise: 500_000, note: null };
  const { id: targetId } = await lab.core.finance.setVendorOpeningBalance(await lab.as('anjali'), opening);
  await bothSync();
  // The counter lets this user void the entry. The server asks for the permission to manage lab
  // settings when the voided entry is an opening balance, and for other vendor entries it doesn't.
  const flags = await raisedBy(async () =>
    lab.core.finance.voidEntry(await lab.as('suresh'), { target: 'vendor-entry', targetId, reason }),
  );
  expect(flags).toMatchObject([{ code: 'ACTOR_NOT_PERMITTED', area: 'finance', aggregateType: 'vendor-entry-void' }]);
});

test('a flag on a record of a vendor, and its settlement, are not sent to computers', async () => {
  const charge = { vendorId: demoId('vendor', 'Malabar Reagents'), labBusinessDay: '2026-11-08', amountPaise: 900, note: null };
  const vendorEntryId = await push('VendorInvoiceReceived', charge);
  const taken = { vendorEntryId, reason: 'Twice', labBusinessDay: '2026-11-08' };
  await push('VendorEntryVoided', taken);
  // The first void is in order. Repeating it breaks the rule, because a void is accepted only if
  // it is the first for its entry.
  const [flag] = await raisedBy(() => push('VendorEntryVoided', taken));
  expect(flag).toMatchObject({ code: 'ALREADY_VOIDED', area: 'finance', aggregateType: 'vendor-entry-void' });
  await (await lab.desk.as('suresh')).settleServerFlag(flag?.id ?? '', 'It was one void');
  await lab.sync();
  const held = await lab.core.flags.list(await lab.as('anjali'));
  expect(held.map(({ id }) => id)).not.toContain(flag?.id);
  // Looks at the raw entries as well as the list. A flag and its settlement share the flag's id as
  // aggregateId, so one check covers both.
  const { entries } = await lab.core.transport.start();
  expect([...entries].map(({ aggregateId }) => aggregateId)).not.toContain(flag?.id);
});

test('a flag of an unknown kind is stored and settled like any other', async () => {
  const aggregateId = await shared('CBC');
  // No rule produces this code or these details. They must come through to the counter unchanged,
  // so that a server can raise new kinds of flags.
  const news = { code: 'SAMPLE_TOO_WARM', detail: { degrees: 9, fridge: 'B' } };
  const [flag] = await raisedBy(async () => raiseFlag(lab.server.lab, { aggregateType: 'patient-invoice', aggregateId }, news));
  const anjali = await lab.as('anjali');
  expect(await lab.core.flags.forRecord(anjali, 'patient-invoice', aggregateId)).toMatchObject([{ ...news, settled: null }]);
  // Settled on the counter this time, so the server knows of it only after the sync.
  await lab.core.flags.settle(anjali, { flagId: flag?.id ?? '', note: 'Taken again' });
  await lab.sync();
  expect((await lab.anjali.listServerFlags()).find(({ id }) => id === flag?.id)).toMatchObject({ note: 'Taken again' });
});
