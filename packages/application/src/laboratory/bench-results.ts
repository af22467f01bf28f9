// The results that the laboratory enters. They are saved while the user types, and then submitted.
import type { ResultEntry } from '@orvane/contracts';
import { checkNotCancelled } from '@orvane/domain';
import { stateOf } from '../invoicing/index.ts';
import type { LabContext, LabTestRecord, UnitOfWorkTx } from '../store/index.ts';
import { distinctTests, type SeenTest } from './batches.ts';
import { checkedResults, checkHasValues, checkTextsComplete } from './entered-results.ts';
import { LabCommand, readReportSetup } from './lab-deps.ts';
import { isWork } from './lists/index.ts';
import { checkExpected, type LoadedTest, loadTest, patientOf, recordBase } from './loaded-test.ts';
import { release } from './release.ts';
import { writeRecord } from './write-record.ts';

/**
 * A test's results as a screen sends them. They must contain all values of the test, since each save replaces the values saved
 * before.
 */
export interface EnteredTest extends SeenTest {
  results: readonly ResultEntry[];
  remark: string;
}

export class SaveResults extends LabCommand {
  async execute(ctx: LabContext, { labTestId, expectedLatestId, results, remark }: EnteredTest): Promise<LabTestRecord> {
    const { uow, clock, ids, reportSetup } = this.deps;
    const { mode } = await readReportSetup(reportSetup);
    return uow.run(tx => {
      const now = clock.now();
      const loaded = loadTest(tx, ctx, labTestId);
      checkExpected(loaded, expectedLatestId);
      checkInvoiceStands(tx, loaded);
      patientOf(tx, loaded); // throws if the patient isn't on this computer
      const checked = checkedResults(loaded.test, results);
      const payload = { type: 'LabTestResultsSaved', ...recordBase(ctx, loaded, now), results: checked, remark } as const;
      return writeRecord(tx, ctx, ids, loaded, payload, now, mode);
    });
  }
}

/**
 * Submits finished tests. If one test is refused, none is submitted. If the lab's results need no approval, submitting a test
 * also releases it.
 */
export class SubmitTests extends LabCommand {
  async execute(ctx: LabContext, { tests }: { tests: readonly SeenTest[] }): Promise<LabTestRecord[]> {
    const { uow, clock, ids, reportSetup } = this.deps;
    const held = await readReportSetup(reportSetup);
    const batch = distinctTests(tests);
    return uow.run(tx => {
      const now = clock.now();
      return batch.map(({ labTestId, expectedLatestId }) => {
        const loaded = loadTest(tx, ctx, labTestId);
        checkExpected(loaded, expectedLatestId);
        checkInvoiceStands(tx, loaded);
        patientOf(tx, loaded);
        if (isWork(loaded.state.stage)) checkHasValues(loaded);
        if (held.mode === 'automatic') return release(tx, ctx, ids, loaded, { ...held, release: 'auto' }, now);
        checkTextsComplete(loaded.test, loaded.state.results);
        const payload = { type: 'LabTestSubmitted', ...recordBase(ctx, loaded, now) } as const;
        return writeRecord(tx, ctx, ids, loaded, payload, now, held.mode);
      });
    });
  }
}

/**
 * Refuses results for a cancelled invoice. No list would show them, and the patient may already have a new invoice for the same
 * tests.
 */
function checkInvoiceStands({ patientInvoices }: UnitOfWorkTx, { patientInvoice }: LoadedTest): void {
  checkNotCancelled(stateOf(patientInvoice, patientInvoices.events(patientInvoice.id)));
}
