// The approvers' commands: releasing submitted results and revising released ones. Both require the user's password or PIN.
import type { LabContext, LabTestRecord } from '../store/index.ts';
import { distinctTests, type SeenTest } from './batches.ts';
import type { EnteredTest } from './bench-results.ts';
import { checkedResults, checkHasValues, finalResults } from './entered-results.ts';
import { confirmSecret, LabCommand, type LabDeps, readReportSetup, type SensitiveConfirmation } from './lab-deps.ts';
import { checkExpected, loadTest, patientOf, releaseBase } from './loaded-test.ts';
import { patientInvoiceReportSignatoriesFor, release } from './release.ts';
import { reasonText, writeRecord } from './write-record.ts';

type ApproverDeps = LabDeps & { sensitive: SensitiveConfirmation };

/** Approves and releases submitted tests. If one of them can't be released, none is. */
export class ApproveTests extends LabCommand<ApproverDeps> {
  async execute(ctx: LabContext, { tests, secret }: { tests: readonly SeenTest[]; secret: string }): Promise<LabTestRecord[]> {
    const { uow, clock, ids, reportSetup, sensitive } = this.deps;
    const batch = distinctTests(tests);
    await confirmSecret(sensitive, secret);
    const held = await readReportSetup(reportSetup);
    return uow.run(tx => {
      const now = clock.now();
      return batch.map(({ labTestId, expectedLatestId }) => {
        const loaded = loadTest(tx, ctx, labTestId);
        checkExpected(loaded, expectedLatestId);
        // The values are checked again, because they can still be cleared after a test was submitted.
        if (loaded.state.stage === 'submitted') checkHasValues(loaded);
        return release(tx, ctx, ids, loaded, { ...held, release: 'approved' }, now);
      });
    });
  }
}

export interface Revision extends EnteredTest {
  reason: string;
  secret: string;
}

/** Corrects a released test. The corrected version is released immediately, without another approval. */
export class ReviseLabTest extends LabCommand<ApproverDeps> {
  async execute(
    ctx: LabContext,
    { labTestId, expectedLatestId, results, remark, reason, secret }: Revision,
  ): Promise<LabTestRecord> {
    const { uow, clock, ids, reportSetup, sensitive } = this.deps;
    await confirmSecret(sensitive, secret);
    const { mode, setup } = await readReportSetup(reportSetup);
    return uow.run(tx => {
      const now = clock.now();
      const loaded = loadTest(tx, ctx, labTestId);
      checkExpected(loaded, expectedLatestId);
      const { test } = loaded;
      const checked = checkedResults(test, results);
      const payload = {
        type: 'LabTestRevised',
        ...releaseBase(ctx, loaded, now),
        reason: reasonText(reason),
        results: finalResults(test, checked, patientOf(tx, loaded)),
        remark,
        patientInvoiceReportSignatories: patientInvoiceReportSignatoriesFor(setup, test.content.departmentCode, ctx.actorId),
      } as const;
      return writeRecord(tx, ctx, ids, loaded, payload, now, mode);
    });
  }
}
