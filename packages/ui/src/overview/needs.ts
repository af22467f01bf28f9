// Builds the rows of "Needs you" on the Home page: each has a count, a text and the page that it opens.
import type { ConflictItem, Flag, ToCollectRow, WorkInvoiceLine, WorkInvoicePage, WorklistTest } from '@orvane/application';
import { canSeeFlag } from '@orvane/domain';
import type { HomeBlocks, WaitingKind } from '../menu/home-blocks.ts';
import { GROUP_ORDER, type GroupId } from '../menu/placements.ts';
import type { ScreenId } from '../menu/screen-table.ts';
import type { OpenTarget, ShellLink } from '../menu/shell-link.ts';
import { isPatientChange } from '../patients/patient-change.ts';
import type { FigureTone } from './block.tsx';
import type { WaitingBlock } from './join-waiting.ts';
import type { BlockState } from './use-block.ts';
import { LABEL, waitingCount } from './waiting-items.ts';

export type HomeReads = {
  waiting: WaitingBlock;
  flags: BlockState<Flag[]>;
  /**
   * All changes that the server refused. Of these, the number beside "Flags" on the Home page includes only changes to patients,
   * because the Flags page can't resolve the others.
   */
  notTaken: BlockState<ConflictItem[]>;
  toCollect: BlockState<{ rows: ToCollectRow[]; total: number }>;
  /** Today's invoices. */
  day: BlockState<WorkInvoicePage | null>;
  /** Unfinished invoices of earlier days. */
  band: BlockState<WorkInvoiceLine[]>;
  worklist: BlockState<WorklistTest[]>;
};

type Person = { staffId: string; permissions: readonly string[] };

type Place = { group: GroupId; entry: string; tab?: ScreenId };

export type Need = {
  label: string;
  value: string;
  detail: string;
  tone: FigureTone;
  opens: Place | OpenTarget;
};

/** A count, or the reason why it isn't known. A count that couldn't be loaded must not look like 0. */
type Figure = { count: number } | { unread: string };

type Words = {
  none: string;
  some: (count: number) => string;
  /** The highlight of the row while its count is above 0. */
  tone?: FigureTone;
};

const counted = (one: string, many: string) => (number: number) => (number === 1 ? one : many);

const WORDS = {
  result: { none: 'Nothing waiting', some: counted('test waiting for an approver', 'tests waiting for an approver') },
  discount: { none: 'Nothing waiting', some: () => 'Over the limit of the person who gave them' },
  flags: { none: 'Nothing to look at', some: counted('Record to look at', 'Records to look at'), tone: 'warn' },
  cash: { none: 'Yesterday and today', some: () => 'Yesterday and today', tone: 'warn' },
  catalog: { none: 'Up to date with the master', some: () => 'From the master catalog, to review' },
  toCollect: { none: 'Nothing owed', some: counted('Invoice with money owed', 'Invoices with money owed') },
  ready: { none: 'Nothing ready', some: counted('Report to hand over', 'Reports to hand over') },
  toTest: { none: 'Nothing to test', some: () => 'None late' },
  sentBack: { none: 'Nothing sent back', some: () => 'Results to look at again', tone: 'warn' },
} satisfies Record<string, Words>;

type Menu = Pick<ShellLink, 'canOpenEntry'>;

/** Returns the first menu group that contains the entry and that the user can open, or null. */
export const entryGroup = (menu: Menu, entry: string): GroupId | null =>
  GROUP_ORDER.find(group => menu.canOpenEntry(group, entry)) ?? null;

const groupOf = (menu: Menu, entry: string, fallback: GroupId): GroupId => entryGroup(menu, entry) ?? fallback;

export function buildNeedRows(
  blocks: HomeBlocks,
  kinds: readonly WaitingKind[],
  reads: HomeReads,
  { staffId, permissions }: Person,
  menu: Menu,
): Need[] {
  const holding = (entry: string, fallback: GroupId): Place => ({ group: groupOf(menu, entry, fallback), entry });
  const waits = (kind: WaitingKind, opens: Place) =>
    kinds.includes(kind) && need(LABEL[kind], waitingFigure(reads.waiting, kind), WORDS[kind], opens);

  const isOpenToMe = ({ settled, area }: Flag) => !settled && canSeeFlag(permissions, area);
  const isBackWithMe = (test: WorklistTest) => test.sentBackNote !== null && test.claimedBy?.staffId === staffId;
  const toTest = (reads.worklist.data ?? []).filter(({ stage }) => stage === 'collected' || stage === 'in-progress');
  const late = toTest.filter(({ slo }) => slo.status === 'breached').length;
  const toTestWords: Words = late > 0 ? { ...WORDS.toTest, some: () => `${late} late now`, tone: 'late' } : WORDS.toTest;

  const patientChanges = (reads.notTaken.data ?? []).filter(isPatientChange).length;
  const flags = figureOf(reads.flags, all => all.filter(isOpenToMe).length + patientChanges);
  const owed = figureOf(reads.toCollect, ({ total }) => total);
  const testing = figureOf(reads.worklist, () => toTest.length);
  const sentBack = figureOf(reads.worklist, tests => tests.filter(isBackWithMe).length);
  // The screen "Enter results" also marks what was sent back to others. So that users needn't search for their own tests, the row
  // "Sent back to you" opens the first of them.
  const firstBack = reads.worklist.data?.find(isBackWithMe);
  const rows = [
    waits('result', { group: 'approve', entry: 'lab-approvals' }),
    waits('discount', holding('approvals', 'front-desk')),
    blocks.flags && need('Flags', flags, WORDS.flags, holding('flags', 'home')),
    waits('cash', { ...holding('cash', 'front-desk'), tab: 'cash-count' }),
    waits('catalog', holding('catalog', 'setup')),
    blocks.toCollect && need('To collect', owed, WORDS.toCollect, INVOICES),
    blocks.readyToPrint && need('Ready to print', readyFigure(reads), WORDS.ready, INVOICES),
    blocks.toTest && need('To test', testing, toTestWords, RESULTS),
    blocks.sentBack && need('Sent back to you', sentBack, WORDS.sentBack, firstBack ? linkTo(firstBack) : RESULTS),
  ];
  return rows.filter(row => row !== false);
}

const INVOICES: Place = { group: 'front-desk', entry: 'invoices' };
const RESULTS: Place = { group: 'lab', entry: 'worklist' };
const linkTo = ({ labTestId, patientInvoiceId }: WorklistTest): OpenTarget => ({ kind: 'test', labTestId, patientInvoiceId });

function need(label: string, figure: Figure, { none, some, tone = 'neutral' }: Words, opens: Need['opens']): Need {
  if ('unread' in figure) return { label, value: '—', detail: figure.unread, tone: 'neutral', opens };
  const number = figure.count;
  return {
    label,
    value: String(number),
    detail: number === 0 ? none : some(number),
    tone: number === 0 ? 'neutral' : tone,
    opens,
  };
}

const figureOf = <Data>(block: BlockState<Data>, countOf: (data: Data) => number): Figure =>
  block.data === null ? { unread: unreadWord(block) } : { count: countOf(block.data) };

function unreadWord({ offline, needsLogin, problem }: BlockState<unknown>): string {
  if (offline) return 'Needs a connection';
  if (needsLogin) return 'Log in online to see this';
  return problem ? 'Could not be read' : 'Reading…';
}

function waitingFigure(waiting: WaitingBlock, kind: WaitingKind): Figure {
  const items = (waiting.data ?? []).filter(item => item.kind === kind);
  for (const item of items) if ('problem' in item) return { unread: item.problem };
  return figureOf(waiting.halfOf(kind), () => waitingCount(items));
}

const READY: ReadonlySet<WorkInvoiceLine['stage']> = new Set(['ready', 'partly-ready', 'partly-handed-over']);

const hasResultsToGive = ({ cancelled, stage, latestResultsGiven }: WorkInvoiceLine): boolean =>
  !cancelled && READY.has(stage) && !latestResultsGiven;

/**
 * Counts the invoices with reports to hand over, in today's list and in the list of unfinished invoices from earlier days. If
 * only one list has loaded, only that one is counted.
 */
function readyFigure({ day, band }: Pick<HomeReads, 'day' | 'band'>): Figure {
  if (!day.data && !band.data) return { unread: unreadWord(band) };
  const seen = new Map<string, WorkInvoiceLine>();
  for (const line of [...(day.data?.lines ?? []), ...(band.data ?? [])]) {
    if (!seen.has(line.patientInvoiceId)) seen.set(line.patientInvoiceId, line);
  }
  return { count: [...seen.values()].filter(hasResultsToGive).length };
}
