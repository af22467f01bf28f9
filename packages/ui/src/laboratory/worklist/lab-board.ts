// Groups, sorts, filters and counts the invoices in the lab's list, and calculates how late they are.
import type { LineTest, WorkInvoiceLine, WorklistTest } from '@orvane/application';
import { DAY_MS, normaliseName, RANK } from '@orvane/domain';
import {
  type BoardGroup,
  type BoardStatus,
  boardStatus,
  compareDue,
  comparePlaced,
  dueTime,
  groupByStatus,
  hasDueTimePassed,
  isFinished,
  isLate,
} from '../../invoice-lists/board-status.ts';
import { toEnter } from '../work-item/work-item-steps.ts';

/** The groups in the lab's list of invoices, from top to bottom. Unfinished work comes first. */
export const PATIENT_ORDER: readonly BoardStatus[] = ['waiting', 'in-the-lab', 'ready', 'handed-over'];

type Sampled = Pick<LineTest, 'sampleType'>;

export const sampleName = ({ sampleType }: Sampled): string => sampleType.trim() || 'Sample type not set';

/** A key that is equal for tests made from the same sample. Letter case doesn't matter: "serum" and "Serum" are one tube. */
export const sampleKey = (test: Sampled): string => normaliseName(sampleName(test));

/**
 * Groups tests by their sample type, in the order in which the types first appear. A group's name is written as in its first
 * test.
 */
export const groupBySample = <Test extends Sampled>(tests: readonly Test[]): [sampleName: string, tests: Test[]][] =>
  [...Map.groupBy(tests, sampleKey).values()].flatMap(group =>
    group.slice(0, 1).map((first): [string, Test[]] => [sampleName(first), group]),
  );

/** Groups the tests that wait for a sample by sample type. Each group is one sample to collect. */
export const samplesToCollect = <Test extends Sampled & Pick<LineTest, 'stage'>>(tests: readonly Test[]) =>
  groupBySample(tests.filter(({ stage }) => stage === 'waiting'));

const openTests = ({ tests }: WorkInvoiceLine) => tests.filter(({ stage }) => !isFinished(stage));
const isBreached = ({ slo }: LineTest) => slo.status === 'breached';

/**
 * Whether an invoice is past the time promised to the patient, or one of its open tests has taken longer than its turnaround
 * target.
 */
export const isLabLate = (line: WorkInvoiceLine, now: Date): boolean => isLate(line, now) || openTests(line).some(isBreached);

const MINUTE_MS = 60_000;

/** Returns how many whole minutes late the laboratory is with an invoice's results, at least 1. Null if it isn't late. */
export function lateMinutesOf(line: WorkInvoiceLine, now: Date): number | null {
  if (!isLabLate(line, now)) return null;
  if (hasDueTimePassed(line, now)) return Math.max(1, Math.floor((now.getTime() - Date.parse(dueTime(line) ?? '')) / MINUTE_MS));
  const over = openTests(line).flatMap(({ slo }) => (slo.status === 'breached' ? -slo.minutesLeft : []));
  return Math.max(1, Math.ceil(Math.max(...over)));
}

/**
 * Says who has claimed each invoice's tests, which departments do them, and whether any was sent back. Covers only tests with a
 * collected sample and no released results.
 */
export interface WorkIndex {
  claims: ReadonlyMap<string, readonly Claimer[]>;
  departments: ReadonlyMap<string, ReadonlySet<string>>;
  departmentList: readonly Department[];
  /** The ids of the invoices with results that an approver has sent back. */
  sentBack: ReadonlySet<string>;
}
export type Claimer = NonNullable<WorklistTest['claimedBy']>;
export type Department = { code: string; name: string; order: number };

export function workIndex(rows: readonly WorklistTest[]): WorkIndex {
  const claims = new Map<string, Claimer[]>();
  const departments = new Map<string, Set<string>>();
  const byCode = new Map<string, Department>();
  for (const { patientInvoiceId, claimedBy, test } of rows) {
    const claimers = claims.get(patientInvoiceId) ?? [];
    if (claimedBy && !claimers.some(({ staffId }) => staffId === claimedBy.staffId)) {
      claims.set(patientInvoiceId, [...claimers, claimedBy]);
    }
    const { departmentCode: code, departmentName: name, departmentOrder: order } = test;
    departments.set(patientInvoiceId, (departments.get(patientInvoiceId) ?? new Set()).add(code));
    byCode.set(code, { code, name, order });
  }
  const departmentList = [...byCode.values()].sort((a, b) => a.order - b.order || a.name.localeCompare(b.name));
  const sentBack = new Set(rows.filter(({ sentBackNote }) => sentBackNote !== null).map(row => row.patientInvoiceId));
  return { claims, departments, departmentList, sentBack };
}

/**
 * Returns the group of an invoice in "Enter results". If a sample is missing but there are results to enter for the others, this
 * is "In the lab", not "Awaiting collection".
 */
export function benchStatus(line: WorkInvoiceLine): BoardStatus | null {
  const status = boardStatus(line);
  return status === 'waiting' && toEnter(line).length > 0 ? 'in-the-lab' : status;
}

export interface LabContext {
  now: Date;
  /** The staff id of the logged-in user. */
  me: string;
  index: WorkIndex;
  /** Returns the group in which the list shows an invoice while no status is chosen. */
  groupOf: (line: WorkInvoiceLine) => BoardStatus | null;
}

/** The filters of the lab's list of invoices, except those for the department and for the status of the whole invoice. */
export const SHOWS = {
  late: (line, { now }) => isLabLate(line, now),
  approval: ({ tests }) => tests.some(({ stage }) => stage === 'submitted'),
  mine: ({ patientInvoiceId }, { index, me }) =>
    index.claims.get(patientInvoiceId)?.some(({ staffId }) => staffId === me) ?? false,
} satisfies Record<string, (line: WorkInvoiceLine, context: LabContext) => boolean>;

export type Show = keyof typeof SHOWS;

export interface LabFilter {
  status: BoardStatus | null;
  show: Show | null;
  /**
   * The whole department, not only its code. The filter must show the department's name even when this department has no tests
   * left in the list.
   */
  department: Department | null;
}

/**
 * The invoices that match the filters `show` and `department`, without cancelled ones. The filter by status is applied
 * separately.
 */
export function narrowed(
  lines: readonly WorkInvoiceLine[],
  { show, department }: Pick<LabFilter, 'show' | 'department'>,
  context: LabContext,
): WorkInvoiceLine[] {
  return lines.filter(
    line =>
      boardStatus(line) !== null &&
      (show === null || SHOWS[show](line, context)) &&
      (department === null || context.index.departments.get(line.patientInvoiceId)?.has(department.code)),
  );
}

const FORGOTTEN_MS = 7 * DAY_MS;

/** Whether an unfinished invoice was due more than a week ago. After some months, a lab has many of them. */
const isForgotten = (line: WorkInvoiceLine, now: Date): boolean =>
  now.getTime() - Date.parse(dueTime(line) ?? line.placedAt) > FORGOTTEN_MS;

/**
 * Returns where an invoice stands in its group: first (0), in the middle (1) or last (2). Emergencies come first. Forgotten
 * invoices that are listed in the lab although a sample is missing come last, so that they don't hide today's work.
 */
function placeInGroup(line: WorkInvoiceLine, { now, groupOf }: LabContext): 0 | 1 | 2 {
  if (isForgotten(line, now)) return groupOf(line) === boardStatus(line) ? 1 : 2;
  return line.priority === 'stat' ? 0 : 1;
}

/**
 * Sorts invoices with the same status: emergencies first, then by due time, by priority and by billing time. Each invoice's place
 * is only worked out once, because the list of an old lab has thousands of invoices.
 */
export function compareIn(lines: readonly WorkInvoiceLine[], context: LabContext) {
  const places = new Map(lines.map(line => [line, placeInGroup(line, context)]));
  return (a: WorkInvoiceLine, b: WorkInvoiceLine): number =>
    (places.get(a) ?? 1) - (places.get(b) ?? 1) || compareDue(a, b) || RANK[a.priority] - RANK[b.priority] || comparePlaced(a, b);
}

/** With the status "waiting", also returns the invoices that are listed in the lab although a sample is missing. */
const inStatus = (lines: WorkInvoiceLine[], status: BoardStatus | null, { groupOf }: LabContext) =>
  status === null ? lines : lines.filter(line => groupOf(line) === status || boardStatus(line) === status);

export function labGroups(lines: readonly WorkInvoiceLine[], filter: LabFilter, context: LabContext): BoardGroup[] {
  const shown = inStatus(narrowed(lines, filter, context), filter.status, context);
  return groupByStatus(shown, PATIENT_ORDER, compareIn(shown, context), line => filter.status ?? context.groupOf(line));
}

export interface LabCounts {
  /** The number of invoices with any status. An invoice can count for two statuses, so this isn't the sum of their numbers. */
  all: number;
  status: Record<BoardStatus, number>;
  show: Record<Show, number>;
  department: ReadonlyMap<string, number>;
}

/** Counts the invoices that the list would show for each option of each filter. The other filters stay as they are. */
export function labCounts(lines: readonly WorkInvoiceLine[], filter: LabFilter, context: LabContext): LabCounts {
  const left = narrowed(lines, filter, context);
  const inBand = (status: BoardStatus) => inStatus(left, status, context).length;
  const withChoice = (choice: Partial<LabFilter>) =>
    inStatus(narrowed(lines, { ...filter, ...choice }, context), filter.status, context).length;
  return {
    all: left.length,
    status: {
      waiting: inBand('waiting'),
      'in-the-lab': inBand('in-the-lab'),
      ready: inBand('ready'),
      'handed-over': inBand('handed-over'),
    },
    show: { late: withChoice({ show: 'late' }), approval: withChoice({ show: 'approval' }), mine: withChoice({ show: 'mine' }) },
    department: new Map(context.index.departmentList.map(department => [department.code, withChoice({ department })])),
  };
}
