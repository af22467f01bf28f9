import type { Priority } from '@orvane/contracts';
import type { LabTestStage } from '@orvane/domain';
import { Pill } from '@orvane/ui-kit';
import { isFinished } from '../invoice-lists/board-status.ts';

/** Stands beside the name of a STAT test until the test is finished. Other tests of the invoice may have more time. */
export const StatMark = ({ priority, stage }: { priority: Priority | undefined; stage: LabTestStage }) =>
  priority === 'stat' && !isFinished(stage) && <Pill tone="late">STAT</Pill>;
