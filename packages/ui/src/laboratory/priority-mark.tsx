import type { Priority } from '@orvane/contracts';
import type { LabTestStage } from '@orvane/domain';
import { Pill } from '@orvane/ui-kit';
import { isFinished } from '../invoice-lists/board-status.ts';

/** Stands beside the name of a STAT or urgent test until the test is finished. Other tests of the invoice may have more time. */
export function PriorityMark({ priority, stage }: { priority: Priority | undefined; stage: LabTestStage }) {
  if (isFinished(stage)) return null;
  if (priority === 'stat') return <Pill tone="late">STAT</Pill>;
  return priority === 'urgent' && <Pill tone="soon">URGENT</Pill>;
}
