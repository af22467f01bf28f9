import type { SourceDayAnswer } from '@orvane/contracts';
import { calendarDate, DomainError, firstWholeDay, type LabTestStage } from '@orvane/domain';
import type {
  Clock,
  FoundPatientInvoice,
  HistoryPage,
  LabContext,
  LabListReads,
  PatientHistory,
  Queued,
  ReadAt,
  RunTest,
  WorkInvoiceLine,
  WorklistTest,
} from '../../store/index.ts';

/**
 * Two settings of the lab that the lists need. `sloAtRiskPercent` is the percentage of the target time after which a test counts
 * as nearly late.
 */
export type ListContext = Pick<LabContext, 'timeZone' | 'sloAtRiskPercent'>;

export interface WorklistFilters {
  departmentCode?: string | null | undefined;
  /** Lists only the tests in this stage. If it is null, all tests between sample collection and release are listed. */
  stage?: Extract<LabTestStage, 'collected' | 'in-progress' | 'submitted'> | null | undefined;
  lateOnly?: boolean | undefined;
}

/**
 * A day's invoices, with two settings of the lab. `sloAtRiskPercent` is the percentage of the target time after which a test
 * counts as nearly late.
 */
export interface WorkInvoicePage {
  labBusinessDay: string;
  today: string;
  timeZone: string;
  sloAtRiskPercent: number;
  /**
   * The day since which this computer has all finished invoices. It may still have a few older ones. Null if none are missing.
   */
  completeFrom: string | null;
  lines: WorkInvoiceLine[];
}

const MATCHES = 20;
const HISTORY_PAGE = 10;

/**
 * Reads the lists of invoices and tests from this computer's database, so that the laboratory and the front desk can work
 * offline.
 */
export class WorkInvoiceList {
  readonly #queries: Queued<LabListReads>;
  readonly #clock: Clock;

  constructor({ queries, clock }: { queries: Queued<LabListReads>; clock: Clock }) {
    this.#queries = queries;
    this.#clock = clock;
  }

  at({ timeZone, sloAtRiskPercent }: ListContext): ReadAt & { today: string } {
    const now = this.#clock.now();
    return { now, sloAtRiskPercent, today: calendarDate(now, timeZone) };
  }

  async page(ctx: ListContext, labBusinessDay: string): Promise<WorkInvoiceLine[]> {
    const { now, sloAtRiskPercent } = this.at(ctx);
    return this.#queries.page({ labBusinessDay, now, sloAtRiskPercent });
  }

  /** The invoices of a day, or of today if `day` is null. If `patientInvoiceIds` is given, only these invoices. */
  async pageOf(ctx: ListContext, day: string | null, patientInvoiceIds?: readonly string[]): Promise<WorkInvoicePage> {
    const { now, sloAtRiskPercent, today } = this.at(ctx);
    const labBusinessDay = day ?? today;
    const [lines, completeFrom] = await Promise.all([
      this.#queries.page({ labBusinessDay, patientInvoiceIds, now, sloAtRiskPercent }),
      this.completeFrom(ctx),
    ]);
    return { labBusinessDay, today, timeZone: ctx.timeZone, sloAtRiskPercent, completeFrom, lines };
  }

  /** Returns the day since which this computer has all finished work. Null if no work is missing. */
  async completeFrom({ timeZone }: Pick<ListContext, 'timeZone'>): Promise<string | null> {
    const missingBefore = await this.#queries.missingBefore();
    return missingBefore && firstWholeDay(missingBefore, timeZone);
  }

  /** Finds invoices of any day by their number, the patient's phone or the patient's name. The newest come first. */
  find(_ctx: ListContext, query: string): Promise<FoundPatientInvoice[]> {
    return this.#queries.findPatientInvoices({ query, limit: MATCHES });
  }

  /** The unfinished invoices of earlier days, newest first. */
  async openWorkInvoices(ctx: ListContext): Promise<WorkInvoiceLine[]> {
    const { now, sloAtRiskPercent, today } = this.at(ctx);
    return this.#queries.openWorkInvoices({ beforeDay: today, now, sloAtRiskPercent });
  }

  worklist(
    ctx: ListContext,
    { departmentCode = null, stage = null, lateOnly = false }: WorklistFilters,
  ): Promise<WorklistTest[]> {
    const { now, sloAtRiskPercent, today } = this.at(ctx);
    return this.#queries.worklist({ labBusinessDay: today, now, sloAtRiskPercent, departmentCode, stage, lateOnly });
  }

  /**
   * Lists the tests of one kind whose samples are collected, but whose results aren't released yet. Their results are entered
   * together. Tests of cancelled invoices are left out.
   */
  run(ctx: ListContext, testId: string): Promise<RunTest[]> {
    return this.#queries.run({ testId, labBusinessDay: this.at(ctx).today });
  }

  /** An invoice's patient with one page of their earlier invoices. */
  async patientHistory(ctx: ListContext, patientInvoiceId: string, offset = 0): Promise<PatientHistory> {
    const history = await this.#queries.patientHistory({ patientInvoiceId, ...this.#historyPage(ctx, offset) });
    if (!history) throw new DomainError('PATIENT_INVOICE_NOT_FOUND', 'That invoice is not on this computer.');
    return history;
  }

  /** Returns a patient with one page of the patient's invoices on this computer. */
  async patientRecord(ctx: ListContext, patientId: string, offset = 0): Promise<PatientHistory> {
    const history = await this.#queries.patientRecord({ patientId, ...this.#historyPage(ctx, offset) });
    if (!history) throw new DomainError('PATIENT_NOT_FOUND', 'That patient is not on this computer.');
    return history;
  }

  /** Lists which machine or outside lab ran each test of a day. If `day` is null, the day is today. */
  sourceDay(ctx: ListContext, day: string | null): Promise<SourceDayAnswer> {
    return this.#queries.sourceDay(day ?? this.at(ctx).today);
  }

  #historyPage(ctx: ListContext, offset: number): HistoryPage {
    return { ...this.at(ctx), limit: HISTORY_PAGE, offset: Math.max(0, Math.floor(offset)) };
  }
}
