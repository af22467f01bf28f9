/*
 * Checks the "Needs you" rows as text, from made-up block states through `homeBlocksFor` and
 * `buildNeedRows`. Each test replaces only the reads that it is about, and the rest stay loaded
 * and empty. The permissions given to a test decide which rows exist, so the expected lists also
 * check which rows are absent and the order of the others.
 */
import type { ConflictItem, Flag } from '@orvane/application';
import { expect, test } from 'vitest';
import { flag } from '../../page/made-up-flags.ts';
import { dayPage, invoiceLine } from '../../page/made-up-invoices.ts';
import { worklistTest } from '../../page/made-up-worklist.ts';
import { homeBlocksFor } from '../menu/home-blocks.ts';
import { joinWaiting } from './join-waiting.ts';
import { buildNeedRows, type HomeReads } from './needs.ts';
import type { BlockState } from './use-block.ts';
import type { WaitingItem } from './waiting-items.ts';

const ME = 'me';
const everywhere = { canOpenEntry: () => true };

/**
 * `trouble` is spread last, so it can override `data` as well. `block(band.data, { data: null })`
 * uses this to get an unloaded block that keeps the type of the list.
 */
const block = <Data>(data: Data | null, trouble: Partial<BlockState<Data>> = {}): BlockState<Data> => ({
  data,
  problem: null,
  offline: false,
  needsLogin: false,
  reload() {},
  ...trouble,
});

/**
 * These blocks are loaded but empty, not unread. A row that a test doesn't touch therefore shows 0
 * with its "nothing" text instead of "Reading…".
 */
const NOTHING: HomeReads = {
  waiting: joinWaiting(block<WaitingItem[]>([]), block<WaitingItem[]>([])),
  flags: block<Flag[]>([]),
  notTaken: block<ConflictItem[]>([]),
  toCollect: block({ rows: [], total: 0 }),
  day: block(dayPage([])),
  band: block([]),
  worklist: block([]),
};

/**
 * The permissions are used twice: to choose the blocks, and inside `buildNeedRows` to decide which
 * flags the user may see.
 */
function needs(permissions: string[], reads: Partial<HomeReads>) {
  const blocks = homeBlocksFor(permissions, { manualRelease: true });
  return buildNeedRows(blocks, blocks.waiting, { ...NOTHING, ...reads }, { staffId: ME, permissions }, everywhere);
}

/** Returns the text of each row of "Needs you". */
const rows = (permissions: string[], reads: Partial<HomeReads>): string[] =>
  needs(permissions, reads).map(
    ({ label, value, detail, tone }) => `${label} ${value}, ${detail}${tone === 'neutral' ? '' : ` (${tone})`}`,
  );

const APPROVER = ['lab-test-results.approve', 'work-invoice-list.view', 'patient-invoice-discounts.approve'];

test('a count from the server is shown as loading until the server responds, even if this computer’s counts have loaded', () => {
  // The joined `data` isn't null once one half has loaded. The discount row must therefore ask
  // `halfOf` for the server's state, or it would show 0 here.
  const here = block<WaitingItem[]>([{ kind: 'result', title: '', count: 1 }]);
  expect(rows(APPROVER, { waiting: joinWaiting(here, block<WaitingItem[]>(null)) })).toEqual([
    'Results to approve 1, test waiting for an approver',
    'Discount requests —, Reading…',
    'Flags 0, Nothing to look at',
  ]);
  // Being offline gives a different text from loading, although `data` is null in both cases.
  const slow = block<WaitingItem[]>(null, { offline: true });
  expect(rows(APPROVER, { waiting: joinWaiting(here, slow) })[1]).toBe('Discount requests —, Needs a connection');
});

test('if one kind of task can’t be loaded, only its row shows an error', () => {
  const problem = 'Results to approve could not be read. Try again soon.';
  // An item with a `problem` replaces the count of its own kind, and its text becomes the row's
  // detail.
  const here = block<WaitingItem[]>([
    { kind: 'result', problem },
    { kind: 'catalog', title: '', count: 4 },
  ]);
  const waiting = joinWaiting(here, block<WaitingItem[]>([]));
  // The approver's permissions bring other rows too, so the filter keeps just the two kinds that
  // this computer loaded.
  expect(rows([...APPROVER, 'catalog-tests.manage'], { waiting }).filter(row => /^(Results|Test)/.test(row))).toEqual([
    `Results to approve —, ${problem}`,
    'Test updates 4, From the master catalog, to review',
  ]);
});

test('the flags row counts open flags and the patient changes that the server refused', () => {
  // The 2 is made up of flag 1, which is open, and the refused change "renamed". Flag 2 is
  // settled, and the refused refund isn't a patient change.
  const flags = block([flag(1), flag(2, { settled: { by: null, at: '', note: '' } })]);
  const refund = { id: 'refund', kind: 'refused', flag: {} } as ConflictItem;
  const notTaken = block([{ id: 'renamed', kind: 'refused' } as ConflictItem, refund]);
  expect(rows(['patient-invoices.track'], { flags, notTaken })).toEqual(['Flags 2, Records to look at (warn)']);
});

test('an invoice on two lists counts once as ready to print, and a cancelled one does not count', () => {
  const day = block(
    dayPage([
      invoiceLine(1, { stage: 'ready' }),
      invoiceLine(2, { stage: 'ready', cancelled: true }),
      invoiceLine(3, { stage: 'in-the-lab' }),
    ]),
  );
  // Invoices 1 and 4 make the 2. Invoice 1 is also in today's list, 2 is cancelled, and 3 is still
  // in the lab.
  const band = block([invoiceLine(1, { stage: 'ready' }), invoiceLine(4, { stage: 'partly-handed-over' })]);
  const printer = ['patient-invoice-reports.print'];
  expect(rows(printer, { day, band })).toEqual(['Ready to print 2, Reports to hand over']);
  // With the earlier days unread, today's list alone is counted, which leaves invoice 1 and the
  // singular text.
  expect(rows(printer, { day, band: block(band.data, { data: null }) })).toEqual(['Ready to print 1, Report to hand over']);
  // When neither list has loaded, the reason comes from `band`. Its problem text "No" isn't shown,
  // just the general wording.
  const unread = { day: block(day.data, { data: null }), band: block(band.data, { data: null, problem: 'No' }) };
  expect(rows(printer, unread)).toEqual(['Ready to print —, Could not be read']);
});

test('an invoice is not ready to print while the patient has all of its released results', () => {
  const band = block([
    invoiceLine(1, { stage: 'partly-handed-over', latestResultsGiven: true }),
    invoiceLine(2, { stage: 'partly-handed-over' }),
  ]);
  expect(rows(['patient-invoice-reports.print'], { band })).toEqual(['Ready to print 1, Report to hand over']);
});

test('users at the bench see how many tests are late, and which results were sent back to them', () => {
  const mine = { staffId: ME, name: 'Me' };
  const late = { status: 'breached', minutesLeft: -5 } as const;
  // Tests 1, 2 and 3 are still to be done, and of these just 1 is late. Test 4 is late as well,
  // but it has been submitted and so leaves both numbers. Tests 2 and 3 both carry a note, but
  // only 2 is claimed by this user.
  const worklist = block([
    worklistTest(1, 'Haematology', { slo: late }),
    worklistTest(2, 'Haematology', { stage: 'in-progress', claimedBy: mine, sentBackNote: 'Again' }),
    worklistTest(3, 'Haematology', { claimedBy: { staffId: 'other', name: 'Other' }, sentBackNote: 'Again' }),
    worklistTest(4, 'Haematology', { stage: 'submitted', slo: late }),
  ]);
  const bench = ['work-invoice-list.view', 'lab-test-results.enter'];
  expect(rows(bench, { worklist }).slice(1)).toEqual([
    'To test 3, 1 late now (late)',
    'Sent back to you 1, Results to look at again (warn)',
  ]);
  // Building test 2 again gives the same ids, since they follow from its number. The row "Sent
  // back to you" is built last, so `at(-1)` finds it.
  const { labTestId, patientInvoiceId } = worklistTest(2, 'Haematology', {});
  expect(needs(bench, { worklist }).at(-1)?.opens).toEqual({ kind: 'test', labTestId, patientInvoiceId });
  // With an empty worklist the rows stay and show 0.
  expect(rows(bench, {}).slice(1)).toEqual(['To test 0, Nothing to test', 'Sent back to you 0, Nothing sent back']);
});
