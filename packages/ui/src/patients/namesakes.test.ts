/*
 * Checks which reason is given when typed text may mean several found patients: a shared name, a
 * shared phone, or digits that merely match.
 */
import { expect, test } from 'vitest';
import { severalPatientsText } from './namesakes.ts';

const patient = (id: string, name: string, phone: string | null) => ({ id, name, phone });
/**
 * The phone contains 1432 but isn't equal to it, so typing 1432 is never a whole phone number
 * here.
 */
const ASHA = patient('a', 'Asha Pillai', '98470 11432');

test.each([
  ['match “1432”', [patient('b', 'Ravi Pillai', '98950 11432'), patient('c', 'Devi', null)]],
  // Devi's invoice was made at 14:32, so its number contains these digits.
  ['match “1432”', [patient('c', 'Devi', null)]],
  ['are called “Asha Pillai”', [patient('d', 'Mrs. Asha Pillai', null)]],
])('if 1432 finds Asha and others, the reason says that several patients %s', (what, others) => {
  expect(severalPatientsText('1432', ASHA, [ASHA, ...others])).toBe(`Several patients ${what}. Press ↑ or ↓ to choose one.`);
});

// One number written with and without spaces, country code or leading zero. Each form must count
// as the whole phone.
test.each(['98470 11432', '+91 9847011432', '0 98470 11432', '91 98470 11432'])(
  'if %s is the whole phone number of two patients, the reason says so',
  typed => {
    // The second patient's phone field holds two numbers, and the shared one comes last.
    const found = [ASHA, patient('b', 'Ravi Pillai', '0484 222, 09847011432')];
    expect(severalPatientsText(typed, ASHA, found)).toBe('Several patients use this phone. Press ↑ or ↓ to choose one.');
  },
);
