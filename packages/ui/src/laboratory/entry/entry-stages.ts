import type { LabTestStage } from '@orvane/domain';

/** The stages in which values can be typed. A submitted test can still be changed until an approver releases it. */
export const WORKING: ReadonlySet<LabTestStage> = new Set(['collected', 'in-progress', 'submitted']);

/** The stages in which a test still waits for its values to be submitted. */
export const TO_ENTER: ReadonlySet<LabTestStage> = new Set(['collected', 'in-progress']);
