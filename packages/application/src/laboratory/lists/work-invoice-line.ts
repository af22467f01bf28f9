import type { CopiedParameter, Priority } from '@orvane/contracts';
import {
  byInstant,
  findMarkingRule,
  formatDayNumber,
  RANK,
  readyAt,
  rulesPatient,
  sloStatus,
  type Turnaround,
} from '@orvane/domain';
import type { HeldPatient, LineTest, ReadAt, WorkInvoiceInput, WorkInvoiceLine } from '../../store/index.ts';
import { testSourcing } from '../test-sourcing.ts';
import { asBilled, firstOrder, workInvoiceListPatient } from './lab-patients.ts';
import { markedResults } from './marked-results.ts';
import { type FoldedTest, listedStage, type Standing, standing, versionInReport } from './standing.ts';

/**
 * Describes an invoice as one line of the laboratory's invoice lists. `at` holds the current time, which decides whether a test
 * is late.
 */
export function workInvoice(input: WorkInvoiceInput, at: ReadAt): WorkInvoiceLine {
  const { patientInvoice, clientName, patientInvoiceChannelName } = input;
  const worked = standing(input);
  const patient = asBilled(input.patient, firstOrder(input));
  const copiesOutdatedSince = lastUnrecordedRevision(worked);
  const tests = worked.tests.map(folded => ({
    itemId: folded.test.patientInvoiceItemId,
    line: lineTest(folded, input, patient, at),
  }));
  return {
    patientInvoiceId: patientInvoice.id,
    dayNumber: formatDayNumber(patientInvoice.number),
    number: patientInvoice.number,
    placedAt: patientInvoice.placedAt,
    patient: workInvoiceListPatient(patient),
    ...(!worked.money.cancelled && findCorrection(patient, input.patient, worked.tests)),
    patientInvoiceDoctorName: patientInvoice.patientInvoiceDoctorName,
    clientName,
    patientInvoiceChannelName,
    clientPays: worked.money.clientPays,
    priority: mostUrgent(worked.tests.filter(({ state: { stage } }) => stage !== 'released' && stage !== 'not-done')),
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
    totalPaise: worked.money.totalPaise,
    balanceDuePaise: worked.money.balanceDuePaise,
    cancelled: worked.money.cancelled,
    revisedSincePatientInvoiceHandover: revisedSinceHandover(worked),
    ...(input.records.some(({ type }) => type === 'LabTestSampleCollected') && { wasSampleCollected: true }),
    ...(areLatestResultsGiven(worked) && { latestResultsGiven: true }),
    ...(copiesOutdatedSince && { copiesOutdatedSince }),
  };
}

/** Returns the patient's current sex and age, but only if these tests could be marked differently now. */
export const findCorrection = (
  billed: HeldPatient,
  now: HeldPatient,
  tests: readonly FoldedTest[],
): Pick<WorkInvoiceLine, 'patientNow'> =>
  judgedOtherwise(billed, now, tests) ? { patientNow: { sex: now.sex, age: now.age } } : {};

/** Returns true if the patient's sex was corrected after billing, or if a corrected age changes which reference ranges apply. */
function judgedOtherwise(billed: HeldPatient, now: HeldPatient, tests: readonly FoldedTest[]): boolean {
  if (billed.sex !== now.sex) return true;
  const [before, after] = [rulesPatient(billed), rulesPatient(now)];
  if (before.ageDays === after.ageDays) return false;
  return tests.some(({ test }) =>
    test.content.parameters.some(({ rules }) => findMarkingRule(rules, before) !== findMarkingRule(rules, after)),
  );
}

function lineTest(folded: FoldedTest, input: WorkInvoiceInput, patient: HeldPatient, at: ReadAt): LineTest {
  const { test, split } = folded;
  const { shortCode, sampleType, container, preparation } = test.content;
  const stage = listedStage(folded);
  const { clockStartedAt: collectedAt, collections } = folded.state;
  const needsSample = stage === 'waiting' && !standing(input).money.cancelled;
  const rejectReason = needsSample && collections.at(-1)?.rejectReason;
  return {
    labTestId: test.id,
    shortCode,
    sampleType,
    ...(container && { container }),
    ...(preparation && { preparation }),
    stage,
    ...(collectedAt && { collectedAt }),
    ...(rejectReason && { rejectReason }),
    slo: slo(folded, at),
    ...testSourcing(test, input.records, input.sourceSetup),
    results: markedResults(folded, patient),
    ...(isFilled(folded) && { filled: true }),
    ...(folded.state.isUnchangedSinceSentBack && { isUnchangedSinceSentBack: true }),
    ...(split && { split }),
  };
}

function isFilled({ test, state: { results, isUnchangedSinceSentBack } }: FoldedTest): boolean {
  const saved = new Map(results.map(entry => [entry.code, entry]));
  const isIn = ({ code, resultType }: CopiedParameter) => {
    const entry = saved.get(code);
    const isTyped = resultType !== 'calculated' || entry?.calculatedOverride;
    return !isTyped || Boolean(entry?.value.trim());
  };
  // If an approver sent the test back, its values count as missing until they are saved again.
  return !isUnchangedSinceSentBack && test.content.parameters.every(isIn);
}

/** Whether a test is on time, nearly late or late at the given time. */
export const slo = ({ test, state }: Pick<FoldedTest, 'test' | 'state'>, { now, sloAtRiskPercent }: ReadAt): Turnaround =>
  sloStatus({
    startedAt: state.clockStartedAt,
    stoppedAt: state.releasedAt,
    targetMinutes: test.content.sloMinutes,
    sloAtRiskPercent,
    now,
  });

const mostUrgent = (unfinished: readonly FoldedTest[]): Priority =>
  unfinished.reduce<Priority>((first, { test }) => (RANK[test.priority] < RANK[first] ? test.priority : first), 'routine');

/** When the last test will be ready, if that is later than the time promised on the invoice. Otherwise null. */
function revisedReadyAt(promised: string | null, tests: readonly FoldedTest[]): string | null {
  if (promised === null) return null;
  const deadlines = tests.flatMap(({ test, state }) => {
    if (state.stage === 'not-done' || state.clockStartedAt === null) return [];
    const deadline = readyAt(state.clockStartedAt, [test.content.sloMinutes]);
    return deadline === null ? [] : [Date.parse(deadline)];
  });
  const latest = Math.max(...deadlines);
  return latest > Date.parse(promised) ? new Date(latest).toISOString() : null;
}

const versionsGiven = ({ reports }: Standing, folded: FoldedTest): number[] =>
  reports.flatMap(report => versionInReport(report, folded) ?? []);

/** True if the results of any test have changed since the patient last received a report with that test. */
function revisedSinceHandover(worked: Standing): boolean {
  return worked.tests.some(folded => {
    const given = versionsGiven(worked, folded);
    return given.length > 0 && folded.state.version > Math.max(...given);
  });
}

const areLatestResultsGiven = (worked: Standing): boolean =>
  worked.reports.length > 0 &&
  worked.tests.every(folded => {
    const { stage, version } = folded.state;
    return stage !== 'released' || versionsGiven(worked, folded).includes(version);
  });

/**
 * Returns the time when released results of the invoice's tests last changed. Ignores tests whose report was recorded as given to
 * the patient, because `revisedSinceHandover` checks those.
 */
function lastUnrecordedRevision(worked: Standing): string | undefined {
  return worked.tests
    .filter(folded => versionsGiven(worked, folded).length === 0)
    .flatMap(({ state, chosenAnewAt }) => [
      ...state.versions.filter(({ mode }) => mode === 'revised').map(({ releasedAt }) => releasedAt),
      ...(chosenAnewAt ? [chosenAnewAt] : []),
    ])
    .toSorted(byInstant(at => at))
    .at(-1);
}
