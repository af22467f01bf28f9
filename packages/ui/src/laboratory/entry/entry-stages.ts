import type { LabTestStage } from '@orvane/domain';

/** The stages in which values can be typed; a submitted test takes them until an approver acts. */
export const WORKING: ReadonlySet<LabTestStage> = new Set(['collected', 'in-progress', 'submitted']);

/** The stages that still wait for values. */
export const TO_ENTER: ReadonlySet<LabTestStage> = new Set(['collected', 'in-progress']);
