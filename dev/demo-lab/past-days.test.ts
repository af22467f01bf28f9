/*
 * Plays the demo lab's last days on a new server at a fixed time and counts the records that
 * arrive. Two further tests check the demo data itself, without a server: generated results and
 * patients' phone numbers.
 */
import { copyTest } from '@orvane/application';
import { whatsappNumber } from '@orvane/domain';
import { expect, test } from 'vitest';
import { seededRandom } from '../../src/core/sync/test/random.ts';
import { demoSetup } from '../lab-server/src/demo/index.ts';
import { startLabServer } from '../lab-server/src/index.ts';
import { givePast } from './past.ts';
import { PATIENTS, VISITS } from './people.ts';
import { plausibleResults } from './plausible-results.ts';

test('the demo lab has lived through its last days, and the server took all of it', async () => {
  const server = await startLabServer({ file: null, setup: demoSetup });
  try {
    await givePast(server, new Date('2026-11-04T21:00:00+05:30'));
    const types = server.lab.log.entries.map(({ type }) => type);
    const howMany = (wanted: string) => types.filter(type => type === wanted).length;
    expect(howMany('PatientInvoiceIssued')).toBe(VISITS.length);
    expect(howMany('PatientInvoiceHandedOver')).toBe(VISITS.filter(({ fate }) => fate === 'handed over').length);
    // One count closes each of the last three working days, and one more happens during today's
    // visits: 3 + 1 = 4.
    expect(howMany('CashDrawerCounted')).toBe(4);
  } finally {
    await server.close();
  }
});

test('results of every test go together, at every age', () => {
  const { tests, departments } = demoSetup();
  const random = seededRandom(7);
  for (const test of tests) {
    const content = copyTest(test, departments);
    for (const { sex, age } of PATIENTS) {
      const values = new Map(plausibleResults({ content }, { sex, age }, random).map(({ code, value }) => [code, value]));
      // A missing code counts as 20, so a test without any of these five still gives 5 × 20 = 100.
      // If a test has them, their real shares must add up to 100.
      const whiteCells = ['NEUT', 'LYMPH', 'MONO', 'EOS', 'BASO'].map(code => Number(values.get(code) ?? 20));
      expect(whiteCells.reduce((sum, share) => sum + share)).toBe(100);
    }
  }
});

test('nobody in the demo lab can be reached by a message', () => {
  // Comparing the filtered list with an empty one makes a failure show which patients have a
  // usable number.
  expect(PATIENTS.filter(({ phone }) => phone && whatsappNumber(phone))).toEqual([]);
});
