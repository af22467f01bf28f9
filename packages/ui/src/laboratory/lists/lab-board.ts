// The lab's one list of invoices: which are on it, in which band and order, what each filter leaves and counts, and how late.
import type { LineTest, WorkInvoiceLine, WorklistTest } from '@orvane/application';
import { RANK } from '@orvane/domain';
import {
  type BoardGroup,
  type BoardStatus,
  bandsOf,
  boardStatus,
  compareDue,
  comparePlaced,
  dueTime,
  isFinished,
  isLate,
  isPastDue,
} from '../../front-desk/board.ts';

/** Work still to do comes first. */
export const PATIENT_ORDER: readonly BoardStatus[] = ['waiting', 'in-the-lab', 'ready', 'handed-over'];

/** A day's lines after those of the open band of earlier days; an invoice in both is the day's. */
export function withBand(page: readonly WorkInvoiceLine[], band: readonly WorkInvoiceLine[]): WorkInvoiceLine[] {
  const onPage = new Set(page.map(({ patientInvoiceId }) => patientInvoiceId));
  return [...band.filter(({ patientInvoiceId }) => !onPage.has(patientInvoiceId)), ...page];
}

type Sampled = Pick<LineTest, 'sampleType'>;

export const sampleName = ({ sampleType }: Sampled): string => sampleType.trim() || 'Sample type not set';

/** The tests by the sample that they are made from, in the order of their first test. */
export const bySample = <Test extends Sampled>(tests: readonly Test[]): [sampleName: string, tests: Test[]][] => [
  ...Map.groupBy(tests, sampleName),
];

/** The tests that wait for a sample, by its type: as many samples are to be collected as there are pairs. */
export const samplesToCollect = <Test extends Sampled & Pick<LineTest, 'stage'>>(tests: readonly Test[]) =>
  bySample(tests.filter(({ stage }) => stage === 'waiting'));

const openTests = ({ tests }: WorkInvoiceLine) => tests.filter(({ stage }) => !isFinished(stage));
const isBreached = ({ slo }: LineTest) => slo.status === 'breached';

/** Past the time that the patient was told, or with an open test past its own. */
export const isLabLate = (line: WorkInvoiceLine, now: Date): boolean => isLate(line, now) || openTests(line).some(isBreached);

const MINUTE_MS = 60_000;

/** Whole minutes, at least 1; null when the invoice is not late. */
export function lateMinutesOf(line: WorkInvoiceLine, now: Date): number | null {
  if (!isLabLate(line, now)) return null;
  if (isPastDue(line, now)) return Math.max(1, Math.floor((now.getTime() - Date.parse(dueTime(line) ?? '')) / MINUTE_MS));
  const over = openTests(line).flatMap(({ slo }) => (slo.status === 'breached' ? -slo.minutesLeft : []));
  return Math.max(1, Math.ceil(Math.max(...over)));
}

/** Who works on an invoice's tests, and in which departments. It knows collected tests alone, until they are released. */
export interface WorkIndex {
  claims: ReadonlyMap<string, readonly Claimer[]>;
  departments: ReadonlyMap<string, ReadonlySet<string>>;
  departmentList: readonly Department[];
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
  return { claims, departments, departmentList };
}

export interface LabContext {
  now: Date;
  /** The staff id of who is logged in. */
  me: string;
  index: WorkIndex;
}

/** What the list can be narrowed to, beside its bands. */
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
  /** Whole, since the lab's work no longer names it once its last test is released. */
  department: Department | null;
}

/** The lines on the board that the filter leaves, whatever their band. */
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

/** The order in a band: the soonest due first, then the most urgent, then the earliest billed. */
export const compare = (a: WorkInvoiceLine, b: WorkInvoiceLine): number =>
  compareDue(a, b) || RANK[a.priority] - RANK[b.priority] || comparePlaced(a, b);

const inStatus = (lines: WorkInvoiceLine[], status: BoardStatus | null) =>
  status === null ? lines : lines.filter(line => boardStatus(line) === status);

export const labGroups = (lines: readonly WorkInvoiceLine[], filter: LabFilter, context: LabContext): BoardGroup[] =>
  bandsOf(inStatus(narrowed(lines, filter, context), filter.status), PATIENT_ORDER, compare);

export interface LabCounts {
  status: Record<BoardStatus, number>;
  show: Record<Show, number>;
  department: ReadonlyMap<string, number>;
}

/** How many lines each choice would leave, beside the other choices made. */
export function labCounts(lines: readonly WorkInvoiceLine[], filter: LabFilter, context: LabContext): LabCounts {
  const left = narrowed(lines, filter, context);
  const inBand = (status: BoardStatus) => inStatus(left, status).length;
  const withChoice = (choice: Partial<LabFilter>) =>
    inStatus(narrowed(lines, { ...filter, ...choice }, context), filter.status).length;
  return {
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
