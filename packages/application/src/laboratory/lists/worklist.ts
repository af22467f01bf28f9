// The lists of tests that wait for work at the bench: their samples are collected, but their results aren't released.
import { formatDayNumber, type LabTestStage, worklistCompare } from '@orvane/domain';
import type { RunTest, WorkInvoiceInput, WorklistQuery, WorklistTest } from '../../store/index.ts';
import { testSourcing } from '../test-sourcing.ts';
import { asBilled, firstOrder, labPatient } from './lab-patients.ts';
import { listedStage, standing } from './standing.ts';
import { findCorrection, slo } from './work-invoice-line.ts';

export const WORK_STAGES = ['collected', 'in-progress', 'submitted'] as const satisfies LabTestStage[];

const workStages: ReadonlySet<LabTestStage> = new Set(WORK_STAGES);

/** Whether the laboratory must still work on a test in this stage: its sample is collected, but no result is released. */
export const isWork = (stage: LabTestStage): boolean => workStages.has(stage);

const UNKNOWN_CLAIMANT = 'Someone not on this computer';

/** The worklist, sorted by urgency. `staffNames` holds names by staff id, to show who is working on each test. */
export function worklistRows(
  working: readonly WorkInvoiceInput[],
  { departmentCode, stage, lateOnly, ...at }: Omit<WorklistQuery, 'labBusinessDay'>,
  staffNames: ReadonlyMap<string, string>,
): WorklistTest[] {
  const rows = working.flatMap(input =>
    standing(input).tests.flatMap((folded): WorklistTest[] => {
      const { test, state } = folded;
      const { clockStartedAt: collectedAt, claimedBy, sentBackNote } = state;
      if (!isWork(state.stage) || collectedAt === null) return [];
      if (departmentCode !== null && departmentCode !== test.content.departmentCode) return [];
      if (stage !== null && stage !== state.stage) return [];
      const turnaround = slo(folded, at);
      if (lateOnly && turnaround.status !== 'slo-at-risk' && turnaround.status !== 'breached') return [];
      return [
        {
          ...shownTest(input),
          labTestId: test.id,
          test: test.content,
          priority: test.priority,
          stage: state.stage,
          collectedAt,
          slo: turnaround,
          claimedBy: claimedBy === null ? null : { staffId: claimedBy, name: staffNames.get(claimedBy) ?? UNKNOWN_CLAIMANT },
          sentBackNote,
        },
      ];
    }),
  );
  return rows.sort((a, b) => worklistCompare(keyOf(a), keyOf(b)));
}

const keyOf = ({ priority, slo: { minutesLeft }, collectedAt }: WorklistTest) => ({ priority, minutesLeft, collectedAt });

/**
 * All tests of one kind with a collected sample but no released results, in the order of billing. Their results are entered
 * together. Includes today's tests whose sample isn't collected yet.
 */
export function runRows(working: readonly WorkInvoiceInput[], testId: string, today: string): RunTest[] {
  return working.flatMap(input => {
    const { placedAt, labBusinessDay: day } = input.patientInvoice;
    return standing(input).tests.flatMap((folded): RunTest[] => {
      const { test, split, state } = folded;
      const stage = listedStage(folded);
      const isNotCollected = day === today && stage === 'waiting';
      if (test.content.testId !== testId || !(isWork(stage) || isNotCollected)) return [];
      const shown = shownTest(input);
      return [
        {
          ...shown,
          ...findCorrection(shown.patient, input.patient, [folded]),
          labTestId: test.id,
          placedAt,
          test: test.content,
          priority: test.priority,
          stage,
          results: state.results,
          remark: state.remark,
          sentBackNote: state.sentBackNote,
          earlierNotDoneReason: state.earlierNotDoneReason,
          isUnchangedSinceSentBack: state.isUnchangedSinceSentBack,
          latestId: state.latestId,
          collectedAt: state.clockStartedAt,
          ...testSourcing(test, input.records, input.sourceSetup),
          ...(split && { split }),
          ...(day !== today && { day }),
        },
      ];
    });
  });
}

/** The invoice and patient of a test, as shown in the worklist and on the screen "By run". */
const shownTest = (input: WorkInvoiceInput) => ({
  patientInvoiceId: input.patientInvoice.id,
  patientInvoiceNumber: input.patientInvoice.number,
  dayNumber: formatDayNumber(input.patientInvoice.number),
  patient: labPatient(asBilled(input.patient, firstOrder(input))),
});
