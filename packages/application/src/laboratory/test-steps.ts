// The steps aside and back that the bench and the approvers take with one test.
import { DomainError } from '@orvane/domain';
import type { LabContext, LabTestRecord } from '../store/index.ts';
import { LabCommand } from './lab-deps.ts';
import { slo } from './lists/index.ts';
import { onTestToday, recordBase } from './loaded-test.ts';
import { onTest } from './one-test.ts';
import { reasonText } from './write-record.ts';

interface TestReason {
  labTestId: string;
  reason: string;
}

/** Says who works on a test. The latest claim stands. */
export class ClaimTest extends LabCommand {
  execute(ctx: LabContext, { labTestId }: { labTestId: string }): Promise<LabTestRecord> {
    return onTest(this.deps, ctx, labTestId, (loaded, now) => ({
      type: 'LabTestClaimed',
      ...onTestToday(ctx, loaded, now),
    }));
  }
}

/** Gives a submitted test back to the bench with a note. */
export class SendBack extends LabCommand {
  execute(ctx: LabContext, { labTestId, note }: { labTestId: string; note: string }): Promise<LabTestRecord> {
    return onTest(this.deps, ctx, labTestId, (loaded, now) => ({
      type: 'LabTestSentBack',
      ...recordBase(ctx, loaded, now),
      note: reasonText(note),
    }));
  }
}

/** Sets a test aside that will not be done. Its money is the front desk's. */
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

/** Says why a test is, or was released, past its target. */
export class AddSloBreachReason extends LabCommand {
  execute(ctx: LabContext, { labTestId, reason }: TestReason): Promise<LabTestRecord> {
    return onTest(
      this.deps,
      ctx,
      labTestId,
      (loaded, now) => ({
        type: 'LabTestSloBreachReasonAdded',
        ...onTestToday(ctx, loaded, now),
        reason: reasonText(reason),
      }),
      (loaded, now) => {
        if (slo(loaded, { now, sloAtRiskPercent: ctx.sloAtRiskPercent }).status === 'breached') return;
        throw new DomainError('NOT_BREACHED', 'Only a test past its target takes a breach reason.');
      },
    );
  }
}
