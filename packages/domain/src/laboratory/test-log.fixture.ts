// Builds logs of a lab test from steps, for the tests in this folder. The events are a minute apart and have the ids r1, r2 and
// so on.
import type { LabEvent } from './lab-events.ts';

type Recorded = Pick<LabEvent, 'id' | 'at' | 'staffId'>;
type StepOf<Event> = Event extends LabEvent ? Omit<Event, keyof Recorded> & Partial<Recorded> : never;
export type Step = StepOf<LabEvent>;

const entry = (value: string) => ({ code: 'HB', value, calculatedOverride: false, markOverride: null });
const signatory = { name: 'Dr Rao', qualifications: null, signatureAssetId: null };
const report = (value: string) => ({ results: [entry(value)], remark: value, patientInvoiceReportSignatories: [signatory] });

export const collect = {
  type: 'LabTestSampleCollected',
  collectedAt: '2025-03-10T09:30:00Z',
  collectedBy: 'nurse',
} satisfies Step;
export const reject = { type: 'LabTestSampleRejected', reason: 'Clotted' } satisfies Step;
export const undo = { type: 'LabTestSampleCollectionUndone' } satisfies Step;
export const save = (value: string): Step => ({ type: 'LabTestResultsSaved', results: [entry(value)], remark: value });
export const submit = { type: 'LabTestSubmitted' } satisfies Step;
export const sendBack = { type: 'LabTestSentBack', note: 'Repeat it' } satisfies Step;
export const release = (mode: 'auto' | 'approved', value: string): Step => ({ type: 'LabTestReleased', mode, ...report(value) });
export const revise = (value: string): Step => ({ type: 'LabTestRevised', reason: 'Typing slip', ...report(value) });
export const notDone = { type: 'LabTestMarkedNotDone', reason: 'Too little sample' } satisfies Step;
export const reopen = { type: 'LabTestReopened', reason: 'Sample found' } satisfies Step;
export const breach = { type: 'LabTestSloBreachReasonAdded', reason: 'Power cut' } satisfies Step;
export const claim = { type: 'LabTestClaimed' } satisfies Step;
export const move = { type: 'LabTestSourceChanged', sourceId: 'outlab' } satisfies Step;

export const log = (...steps: Step[]): LabEvent[] =>
  steps.map((step, index) => ({ id: `r${index + 1}`, at: minute(index), staffId: 'staff', ...step }));

/** A time on the day of the test data, this many minutes after 10:00 UTC. */
export const minute = (minutes: number): string => new Date(Date.UTC(2025, 2, 10, 10, minutes)).toISOString();
