import { type LabTestStage, REASON_MAX } from '@orvane/domain';

export const REJECT_REASONS = ['Haemolysed', 'Insufficient', 'Clotted', 'Wrong container', 'Other'] as const;

export type RejectReason = (typeof REJECT_REASONS)[number];

/** The maximum length of the reason for a rejection, in characters. */
export const REJECT_LIMIT = REASON_MAX;

/** A sample can be rejected once it is collected, as long as its result isn't released. */
const REJECTABLE: ReadonlySet<LabTestStage> = new Set(['collected', 'in-progress', 'submitted']);

export const isSampleRejectable = ({ stage }: { stage: LabTestStage }): boolean => REJECTABLE.has(stage);

export const joinCodes = (tests: readonly { shortCode: string }[]): string => tests.map(({ shortCode }) => shortCode).join(', ');

/** Joins the reason and its details into the text that is recorded. */
export function rejectionReason(reason: RejectReason, detail: string): string {
  const more = detail.trim();
  return (more === '' ? reason : `${reason}: ${more}`).slice(0, REJECT_LIMIT);
}
