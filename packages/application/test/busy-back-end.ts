// Places invoices and enters results until an automated test kills this process. The test then checks that no data was lost.
import { randomUUID } from 'node:crypto';
import { flushCompileCache } from 'node:module';
import { buffer } from 'node:stream/consumers';
import { openEncryptedDatabase } from '../../../src/core/db/open.ts';
import { testStoreOn } from '../../../src/core/db/testing.ts';
import type { LabTestRecord, PlacedPatientInvoice } from '../src/index.ts';
import { openBench, type TestBench, value } from './bench.ts';
import { draftOf } from './lab.ts';
import { ASHA, TESTS } from './small-lab.ts';

/** The result of a command, sent to the parent process as a message. */
export type Answer = { placed: PlacedPatientInvoice } | { records: LabTestRecord[] };

/** The catalog ids of the tests on each invoice that this script creates. */
export const ORDERED = [TESTS.haemoglobin, TESTS.glucose];

/** How many patients are simulated at the same time. There are several, so that the database is never idle. */
const VISITS = 3;

if (import.meta.main) {
  // Saves the compile cache now, because this process is killed before it would do so itself. The next process then starts in
  // half the time.
  flushCompileCache();
  const [path = ''] = process.argv.slice(2);
  const key = await buffer(process.stdin);
  const store = testStoreOn(openEncryptedDatabase(path, { getKey: () => key }));
  const bench = openBench({ report: { approvalMode: 'automatic' }, store, ids: { next: randomUUID } });
  for (let n = 0; n < VISITS; n++) void receivePatients(bench);
}

async function receivePatients(bench: TestBench): Promise<never> {
  const patientId = await bench.register();
  for (;;) await visit(bench, patientId);
}

async function visit({ as, clock, collect, place, save, seen, store, submit }: TestBench, patientId: string): Promise<void> {
  const placed = await place(draftOf(patientId, ORDERED, { patientPayments: [{ modeCode: 'cash', amountPaise: 5000 }] }));
  await tell({ placed });
  const tests = store.tx.lab.ordersOfPatientInvoice(placed.patientInvoiceId).flatMap(order => order.tests);
  const labTestIds = tests.map(({ id }) => id);
  const collection = { labTestIds, collectedBy: ASHA, collectedAt: clock.now().toISOString() };
  await tell({ records: await collect.execute(as(), collection) });
  for (const { id, content } of tests) {
    const results = content.parameters.map(({ code }) => value(code, '14.2'));
    await tell({ records: [await save.execute(as(), { ...seen(id), results, remark: '' })] });
  }
  await tell({ records: await submit.execute(as(), { tests: labTestIds.map(seen) }) });
}

/** Waits until the message is sent. Otherwise many unsent messages would be lost when this process is killed. */
function tell(answer: Answer): Promise<void> {
  return new Promise((resolve, reject) => {
    process.send?.(answer, undefined, undefined, error => (error ? reject(error) : resolve()));
  });
}
