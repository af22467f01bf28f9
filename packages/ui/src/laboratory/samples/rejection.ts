import type { LineTest } from '@orvane/application';
import { type LabTestStage, REASON_MAX } from '@orvane/domain';
import { isBlank } from '../entry/entry-model.ts';

export const REJECT_REASONS = ['Haemolysed', 'Insufficient', 'Clotted', 'Wrong container', 'Other'] as const;

export type RejectReason = (typeof REJECT_REASONS)[number];

/** The maximum length of the reason for a rejection, in characters. */
export const REJECT_LIMIT = REASON_MAX;

/** A sample can be rejected once it is collected, as long as its result isn't released. */
const REJECTABLE: ReadonlySet<LabTestStage> = new Set(['collected', 'in-progress', 'submitted']);

export const isSampleRejectable = ({ stage }: { stage: LabTestStage }): boolean => REJECTABLE.has(stage);

export const joinCodes = (tests: readonly { shortCode: string }[]): string => tests.map(({ shortCode }) => shortCode).join(', ');

/** Says which results are deleted if the test's sample is rejected. Null if there are none. */
export function describeDeletedResults({ shortCode, stage, results }: LineTest): string | null {
  if (!isSampleRejectable({ stage })) return null;
  // Without permission to see results, only the stage shows whether there are any.
  if (!results) return stage === 'collected' ? null : `Rejecting the sample deletes the results of ${shortCode}.`;
  const values = results.filter(result => !isBlank(result)).length;
  if (values === 0) return null;
  return `Rejecting the sample deletes the ${values === 1 ? 'value' : `${values} values`} of ${shortCode}.`;
}

/** Joins the reason and its details into the text that is recorded. */
export function rejectionReason(reason: RejectReason, detail: string): string {
  const more = detail.trim();
  return (more === '' ? reason : `${reason}: ${more}`).slice(0, REJECT_LIMIT);
}
