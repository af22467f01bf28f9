import type { Priority } from '@orvane/contracts';
import { dayNumber, RANK, sloStatus, type Turnaround } from '@orvane/domain';
import type { HeldPatient, LineTest, ReadAt, WorkInvoiceInput, WorkInvoiceLine } from '../../store/index.ts';
import { testSourcing } from '../test-sourcing.ts';
import { asBilled, firstOrder, workInvoiceListPatient } from './lab-patients.ts';
import { markedResults } from './marked-results.ts';
import { type FoldedTest, type Standing, standing } from './standing.ts';

const MINUTE_MS = 60_000;

/** An invoice's line on the lab's lists at a moment. */
export function workInvoice(input: WorkInvoiceInput, at: ReadAt): WorkInvoiceLine {
  const { patientInvoice, clientName } = input;
  const worked = standing(input);
  const patient = asBilled(input.patient, firstOrder(input));
  const tests = worked.tests.map(folded => ({
    itemId: folded.test.patientInvoiceItemId,
    line: lineTest(folded, input, patient, at),
  }));
  return {
    patientInvoiceId: patientInvoice.id,
    dayNumber: dayNumber(patientInvoice.number),
    number: patientInvoice.number,
    placedAt: patientInvoice.placedAt,
    patient: workInvoiceListPatient(patient),
    patientInvoiceDoctorName: patientInvoice.patientInvoiceDoctorName,
    clientName,
    priority: mostUrgent(worked.tests),
    tests: tests.map(({ line }) => line),
    items: patientInvoice.items.map(({ id, kind, shortCode, name, pricePaise }) => ({
      patientInvoiceItemId: id,
      kind,
      shortCode,
      name,
      pricePaise,
      tests: tests.filter(({ itemId }) => itemId === id).map(({ line }) => line),
    })),
    stage: worked.stage,
    readyAt: patientInvoice.readyAt,
    revisedReadyAt: revisedReadyAt(patientInvoice.readyAt, worked.tests),
    balanceDuePaise: worked.money.balanceDuePaise,
    cancelled: worked.money.cancelled,
    revisedSincePatientInvoiceHandover: revisedSinceHandover(worked),
  };
}

function lineTest(folded: FoldedTest, input: WorkInvoiceInput, patient: HeldPatient, at: ReadAt): LineTest {
  const { test, state, split } = folded;
  const { shortCode, sampleType, container, preparation } = test.content;
  return {
    labTestId: test.id,
    shortCode,
    sampleType,
    ...(container && { container }),
    ...(preparation && { preparation }),
    stage: state.stage,
    slo: slo(folded, at),
    ...testSourcing(test, input.records, input.sourceSetup),
    results: markedResults(folded, patient),
    ...(split && { split }),
  };
}

/** A test's turnaround clock at a moment. */
export const slo = ({ test, state }: Pick<FoldedTest, 'test' | 'state'>, { now, sloAtRiskPercent }: ReadAt): Turnaround =>
  sloStatus({
    startedAt: state.clockStartedAt,
    stoppedAt: state.releasedAt,
    targetMinutes: test.content.sloMinutes,
    sloAtRiskPercent,
    now,
  });

const mostUrgent = (tests: readonly FoldedTest[]): Priority =>
  tests.reduce<Priority>((first, { test }) => (RANK[test.priority] < RANK[first] ? test.priority : first), 'routine');

/** When the last test is due by its own clock, if that is later than the invoice promised. */
function revisedReadyAt(readyAt: string | null, tests: readonly FoldedTest[]): string | null {
  if (readyAt === null) return null;
  const deadlines = tests.flatMap(({ test, state }) => {
    const { sloMinutes } = test.content;
    if (state.stage === 'not-done' || state.clockStartedAt === null || sloMinutes === null) return [];
    return [Date.parse(state.clockStartedAt) + sloMinutes * MINUTE_MS];
  });
  const latest = Math.max(...deadlines);
  return latest > Date.parse(readyAt) ? new Date(latest).toISOString() : null;
}

/** Has a test been revised since a report last gave it? */
function revisedSinceHandover({ tests, reports }: Standing): boolean {
  const given = new Map<string, number>();
  for (const { labTestId, version } of reports.flatMap(report => report.tests)) {
    given.set(labTestId, Math.max(version, given.get(labTestId) ?? 0));
  }
  return tests.some(({ test, state }) => state.version > (given.get(test.id) ?? Number.POSITIVE_INFINITY));
}
