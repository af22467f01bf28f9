/*
 * Checks how a test's records are sorted into chains, which of them count, and what a user sees
 * when chains conflict. No store is needed: small builders make records whose `after` names the
 * record they are based on, and two records with the same `after` form a fork. The records are
 * passed with stored choices to the functions under test. All records carry the same time, so
 * their order can't come from `occurredAt`.
 */
import type { LabTestLog } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { value } from '../../test/bench.ts';
import type { ChainChoice, LabTestRecord } from '../store/index.ts';
import { foldTest, getCurrentTestState, standingRecords } from './standing-records.ts';

/**
 * The conditional type applies `Omit` to each member of the union separately. A plain `Omit` on
 * the union would keep only the fields common to all members, and the builders could no longer
 * pass fields such as `after` or `results`.
 */
type Own<Payload> = Payload extends LabTestLog ? Omit<Payload, 'labTestId' | 'labBusinessDay'> : never;

const record = (id: string, own: Own<LabTestLog>): LabTestRecord => ({
  id,
  labTestId: 'test',
  labBusinessDay: '2025-03-10',
  staffId: 'asha',
  occurredAt: '2025-03-10T05:00:00.000Z',
  ...own,
});

const collect = (id: string) =>
  record(id, { type: 'LabTestSampleCollected', after: null, collectedBy: 'asha', collectedAt: '2025-03-10T04:45:00.000Z' });
/**
 * A claim has no `after`. It stands outside the chains and can't conflict with other work.
 */
const claim = (id: string) => record(id, { type: 'LabTestClaimed' });

const saved = (text: string) => ({ results: [value('HB', text)], remark: '' });
const save = (id: string, after: string, text: string) => record(id, { type: 'LabTestResultsSaved', after, ...saved(text) });

const released = (text: string) => ({ ...saved(text), patientInvoiceReportSignatories: [] });
const release = (id: string, after: string | null, text: string) =>
  record(id, { type: 'LabTestReleased', after, mode: 'auto', ...released(text) });

const choice = (chosenHeadId: string, supersededHeadIds: string[], chosenAt: string): ChainChoice => ({
  id: `choice of ${chosenHeadId}`,
  labTestId: 'test',
  chosenHeadId,
  supersededHeadIds,
  staffId: 'chitra',
  chosenAt,
});

test('the latest choice counts, even if an older one was stored after it', () => {
  // r2 and r3 fork from r1, then r4 and r5 fork from r3. The list is out of order on purpose, so
  // the result r1, r3, r5 must come from the `after` links.
  const records = [save('r4', 'r3', '4'), save('r5', 'r3', '5'), collect('r1'), save('r2', 'r1', '2'), save('r3', 'r1', '3')];
  // 12:00 at +05:30 is 06:30 UTC, half an hour after the other choice, though it comes first in
  // the list.
  const choices = [choice('r5', ['r4'], '2025-03-10T12:00:00+05:30'), choice('r3', ['r2'], '2025-03-10T06:00:00.000Z')];
  expect(standingRecords(records, choices)).toMatchObject({ records: [{ id: 'r1' }, { id: 'r3' }, { id: 'r5' }], chains: null });
  expect(foldTest(records, choices).results).toEqual([value('HB', '5')]);
});

test('a test changed on two computers shows what both have in common, and the work of each for the choice', () => {
  // r2 and r3 both build on r1, so only r1 and the claim are common to both chains. The shared
  // state is therefore collected, without results, but claimed.
  const records = [collect('r1'), save('r2', 'r1', '11'), release('r3', 'r1', '12'), claim('c1')];
  expect(getCurrentTestState(records, [])).toMatchObject({
    split: true,
    state: { stage: 'collected', results: [], latestId: 'r1', claimedBy: 'asha' },
  });
  const { records: standing, chains } = standingRecords(records, []);
  expect(standing.map(({ id }) => id)).toEqual(['r1', 'c1']);
  // The claim is listed in both chains but is never the head, since a choice is made between
  // records that can conflict.
  expect(chains).toMatchObject([
    { headId: 'r2', records: [{ id: 'r1' }, { id: 'r2' }, { id: 'c1' }], released: false, results: [{ value: '11' }] },
    { headId: 'r3', records: [{ id: 'r1' }, { id: 'r3' }, { id: 'c1' }], released: true, results: [{ value: '12' }] },
  ]);
});

test('records that are missing in one of three chains do not count', () => {
  // The chains are r1-r2-r3, r1-r2-r4 and r1-r5. r2 is in two of them, which isn't enough: a
  // record must be in all three to count, so only r1 does.
  const fork = [save('r2', 'r1', '11'), save('r3', 'r2', '12'), save('r4', 'r2', '13'), save('r5', 'r1', '14')];
  expect(standingRecords([collect('r1'), ...fork], [])).toMatchObject({ records: [{ id: 'r1' }], chains: { length: 3 } });
});

test('a release that both computers share is not reported as the release of one of them', () => {
  const revision = record('r2', { type: 'LabTestRevised', after: 'r1', reason: 'Slip', ...released('13') });
  // r1 is a release that both chains contain, so it marks neither. The first chain is marked
  // because of its revision r2; the second adds only saved results.
  const records = [release('r1', null, '12'), revision, save('r3', 'r1', '14')];
  expect(standingRecords(records, []).chains?.map(({ released }) => released)).toEqual([true, false]);
});

test('discarded work does not come back while the chosen work is still missing on this computer', () => {
  const records = [collect('r1'), save('r2', 'r1', '11'), claim('c1')];
  // The choice rejects r2 in favour of a record that isn't stored here. One chain is left, yet the
  // test still counts as split. Even r1 doesn't count then, so the stage falls back to waiting and
  // only the claim remains.
  const choices = [choice('elsewhere', ['r2'], '2025-03-10T06:00:00.000Z')];
  expect(getCurrentTestState(records, choices)).toMatchObject({
    split: true,
    state: { stage: 'waiting', latestId: null, claimedBy: 'asha' },
  });
  expect(standingRecords(records, choices)).toMatchObject({ records: [{ id: 'c1' }], chains: [{ headId: 'r2' }] });
});
