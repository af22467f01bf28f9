/*
 * Checks the invented results for each test and patient of the demo lab, and that the patients'
 * phone numbers are unusable for messages.
 */
import { copyTest } from '@orvane/application';
import { whatsappNumber } from '@orvane/domain';
import { expect, test } from 'vitest';
import { seededRandom } from '../../src/core/sync/test/random.ts';
import { demoSetup } from '../lab-server/src/demo/index.ts';
import { PATIENTS } from './people.ts';
import { plausibleResults } from './plausible-results.ts';

test('the results of every test are plausible together, at every age', () => {
  const { tests, departments } = demoSetup();
  // The fixed seed makes a failure repeatable.
  const random = seededRandom(7);
  for (const test of tests) {
    const content = copyTest(test, departments);
    for (const { sex, age } of PATIENTS) {
      const values = new Map(plausibleResults({ content }, { sex, age }, random).map(({ code, value }) => [code, value]));
      // A missing code counts as 20, so a test without white cells also gives 5 × 20 = 100.
      const whiteCells = ['NEUT', 'LYMPH', 'MONO', 'EOS', 'BASO'].map(code => Number(values.get(code) ?? 20));
      expect(whiteCells.reduce((sum, share) => sum + share)).toBe(100);
    }
  }
});

test('no phone number in the demo lab can receive a message', () => {
  expect(PATIENTS.filter(({ phone }) => phone && whatsappNumber(phone))).toEqual([]);
});
