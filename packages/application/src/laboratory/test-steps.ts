// Commands that record the progress of one test, such as taking over the work on it, sending it back or reopening it.
import { DomainError } from '@orvane/domain';
import type { LabContext, LabTestRecord } from '../store/index.ts';
import { LabCommand } from './lab-deps.ts';
import { slo } from './lists/index.ts';
import { labTestRecordBase, recordBase } from './loaded-test.ts';
import { onTest } from './one-test.ts';
import { reasonText } from './write-record.ts';

interface TestReason {
  labTestId: string;
  reason: string;
}

/** Records that the user is working on a test. If several users claim it, the latest claim counts. */
export class ClaimTest extends LabCommand {
  execute(ctx: LabContext, { labTestId }: { labTestId: string }): Promise<LabTestRecord> {
    return onTest(this.deps, ctx, labTestId, (loaded, now) => ({
      type: 'LabTestClaimed',
      ...labTestRecordBase(ctx, loaded, now),
    }));
  }
}

/** Sends a submitted test back for correction, with a note for the staff who enter results. */
export class SendBack extends LabCommand {
  execute(ctx: LabContext, { labTestId, note }: { labTestId: string; note: string }): Promise<LabTestRecord> {
    return onTest(this.deps, ctx, labTestId, (loaded, now) => ({
      type: 'LabTestSentBack',
      ...recordBase(ctx, loaded, now),
      note: reasonText(note),
    }));
  }
}

/** Marks a test that won't be done. Any refund is left to the front desk. */
export class MarkNotDone extends LabCommand {
  execute(ctx: LabContext, { labTestId, reason }: TestReason): Promise<LabTestRecord> {
    return onTest(this.deps, ctx, labTestId, (loaded, now) => ({
      type: 'LabTestMarkedNotDone',
      ...recordBase(ctx, loaded, now),
      reason: reasonText(reason),
    }));
  }
}

export class Reopen extends LabCommand {
  execute(ctx: LabContext, { labTestId, reason }: TestReason): Promise<LabTestRecord> {
    return onTest(this.deps, ctx, labTestId, (loaded, now) => ({
      type: 'LabTestReopened',
      ...recordBase(ctx, loaded, now),
      reason: reasonText(reason),
    }));
  }
}

/** Adds the reason why a test is later than its turnaround target, or was released late. */
export class AddSloBreachReason extends LabCommand {
  execute(ctx: LabContext, { labTestId, reason }: TestReason): Promise<LabTestRecord> {
    return onTest(
      this.deps,
      ctx,
      labTestId,
      (loaded, now) => ({
        type: 'LabTestSloBreachReasonAdded',
        ...labTestRecordBase(ctx, loaded, now),
        reason: reasonText(reason),
      }),
      (loaded, now) => {
        if (slo(loaded, { now, sloAtRiskPercent: ctx.sloAtRiskPercent }).status === 'breached') return;
        throw new DomainError('NOT_BREACHED', 'Only a test past its target takes a breach reason.');
      },
    );
  }
}
