// Opens the application with made-up data for benchmarks, in which many results wait for approval.
import { saveReportSetup } from '../../../src/core/repositories/snapshots.ts';
import { LIST_READING_CONTEXT, TODAY } from './index.ts';
import { COUNTER, LAB, reportSetup, staff } from './setup.ts';
import { trackNewRows } from './track-new-rows.ts';
import { openBusyWindow } from './window.ts';

const WAITING = 30;

export type Waiting = { patientInvoiceId: string; labTestId: string };

/**
 * Opens the window with many invoices, each with one test that waits for approval. Closing the window restores the lab's data.
 */
export async function openWithWaitingTests() {
  const busy = await openBusyWindow();
  const { page, db, close } = busy;
  const { undo } = trackNewRows(db, ['lab_test_log', 'outbox_unit', 'outbox']);
  saveReportSetup(db, { ...reportSetup, approvalMode: 'manual' });
  const waiting = await handIn(busy);
  await page.clock.setFixedTime(LIST_READING_CONTEXT.now);
  await page.reload();
  return {
    ...busy,
    waiting,
    async close() {
      undo();
      saveReportSetup(db, reportSetup);
      await close();
    },
  };
}

/** Takes many of today's invoices and submits one lab test of each, so that these tests wait for approval. */
async function handIn({ core }: Awaited<ReturnType<typeof openBusyWindow>>): Promise<Waiting[]> {
  const ctx = await core.lab.context({ labId: LAB, labComputerId: COUNTER, actorId: staff(1) });
  const { lines } = await core.lab.workInvoiceList(ctx, TODAY);
  const waiting: Waiting[] = [];
  for (const { patientInvoiceId, tests, cancelled } of lines) {
    const collected = tests.find(({ stage }) => stage === 'collected');
    if (!collected || cancelled || waiting.length === WAITING) continue;
    const { labTestId } = collected;
    const { state } = await core.lab.test(ctx, labTestId);
    const results = [{ code: 'P1', value: '13.4', calculatedOverride: false, markOverride: null }];
    const saved = await core.lab.save(ctx, { labTestId, expectedLatestId: state.latestId, results, remark: '' });
    await core.lab.submit(ctx, { tests: [{ labTestId, expectedLatestId: saved.id }] });
    waiting.push({ patientInvoiceId, labTestId });
  }
  return waiting;
}
