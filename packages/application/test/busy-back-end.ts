// A back end that places invoices and enters their results as fast as it can, until somebody ends it. Its argument is the
// path of its database; it begins when it has read the key, which is all of its input.
import { randomUUID } from 'node:crypto';
import { flushCompileCache } from 'node:module';
import { buffer } from 'node:stream/consumers';
import { openEncryptedDatabase } from '../../../src/core/db/open.ts';
import { testStoreOn } from '../../../src/core/db/testing.ts';
import type { LabTestRecord, PlacedPatientInvoice } from '../src/index.ts';
import { openBench, type TestBench, value } from './bench.ts';
import { draftOf } from './lab.ts';
import { ASHA, TESTS } from './small-lab.ts';

/** What a command answered; each is told in a message. */
export type Answer = { placed: PlacedPatientInvoice } | { records: LabTestRecord[] };

/** Each invoice is for these tests and has one payment. */
export const ORDERED = [TESTS.haemoglobin, TESTS.glucose];

/** Visits under way at the same time, so that there is always a command waiting for its turn. */
const VISITS = 3;

if (import.meta.main) {
  flushCompileCache(); // this process won't come to it at its end, and the next one starts in half the time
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

/** Waits until the message is on its way: a reader who is busy holds this process up, and an end loses nothing told before. */
function tell(answer: Answer): Promise<void> {
  return new Promise((resolve, reject) => {
    process.send?.(answer, undefined, undefined, error => (error ? reject(error) : resolve()));
  });
}
