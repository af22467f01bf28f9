// Simulates the laboratory work on a test, such as taking the sample, entering the result and approving it. Works only for tests
// that have a single value.
import type { SeenTest } from '@orvane/application';
import { DEMO_PASSWORD, demoId } from '../lab-server/src/demo/index.ts';
import { type Counter, today } from './lab.ts';

const resultOf = (code: string, value: string) => ({ code, value, calculatedOverride: false, markOverride: null });

async function seen({ api }: Counter, labTestId: string): Promise<SeenTest> {
  return { labTestId, expectedLatestId: (await api.test(labTestId)).state.latestId };
}

/** Collects the sample of the invoice's only test, enters its value and submits it. */
export async function measure(counter: Counter, patientInvoiceId: string, value: string): Promise<string> {
  const { api } = counter;
  const { lines } = await api.workInvoiceList(today(), [patientInvoiceId]);
  const [test] = lines.flatMap(line => line.tests);
  if (!test) throw new Error('The invoice has no test');
  const { labTestId, shortCode } = test;
  await api.collect([labTestId], demoId('staff', 'jomon'), new Date().toISOString());
  const { expectedLatestId } = await seen(counter, labTestId);
  await api.save(labTestId, expectedLatestId, [resultOf(shortCode, value)], '');
  await api.submit([await seen(counter, labTestId)]);
  return labTestId;
}

export const approve = async (counter: Counter, labTestId: string) =>
  counter.api.approve([await seen(counter, labTestId)], DEMO_PASSWORD);

export async function revise(counter: Counter, labTestId: string, shortCode: string, value: string) {
  const { expectedLatestId } = await seen(counter, labTestId);
  const reason = 'Read from the wrong tube';
  const results = [resultOf(shortCode, value)];
  await counter.api.revise(labTestId, { expectedLatestId, results, remark: '', reason, secret: DEMO_PASSWORD });
}

export const stageOf = async ({ api }: Counter, labTestId: string) => (await api.test(labTestId)).state.stage;
