/*
 * Checks the texts that the audit log shows for an entry: its changes, its times, its action and
 * its origin. Each test overrides a few fields of a made-up entry and compares the resulting
 * words.
 */
import { expect, test } from 'vitest';
import { auditEntry } from '../../page/made-up-lab.ts';
import { changedText, WITHHELD } from './audit-changes.ts';
import { actionText, shortWhen, whenText, whereText } from './audit-words.ts';

const ASHA = { name: 'Asha', sex: 'female', birth: { year: 1984, month: null, day: null }, phone: '98', address: null };
const patient = { targetType: 'patient', before: null, after: null };

// Each row has a title, the fields to override and the expected line. A registration leaves out
// the empty address, but a removal lists every field. There the birth is a string instead of an
// object with a year, so it reads "—".
test.each([
  ['a registration', { ...patient, after: ASHA }, 'Name: Asha · Sex: female · Born: 1984 · Phone: 98'],
  [
    'an edit whose new details are in its payload',
    { ...patient, before: ASHA, after: { payload: { ...ASHA, phone: '99' } } },
    'Phone: 98 → 99',
  ],
  [
    'a removal',
    { ...patient, before: { ...ASHA, birth: '1984' } },
    'Name: Asha, removed · Sex: female, removed · Born: —, removed · Phone: 98, removed · Address: —, removed',
  ],
  [
    'a change with hidden values',
    { ...patient, after: ASHA, valuesWithheld: true, reason: 'Typo' },
    `Reason: Typo · ${WITHHELD}`,
  ],
  [
    'a role, including its unchanged fields',
    { before: { name: 'Desk', old: true }, after: { name: 'Desk', limit: { value: 5, unit: '%' } } },
    'name: Desk → Desk · old: true, removed · limit: 5 %',
  ],
  ['a change without values', { before: null, after: 'text' }, ''],
])('the log describes %s', (_, change, words) => {
  expect(changedText(auditEntry(1, change))).toBe(words);
});

test('the times of both clocks are shown only if they differ by more than a minute', () => {
  // The server's time is fixed at 09:42:05. An entry from 09:41:05 is exactly 60 seconds older and
  // shows one time; 09:41:04 makes it 61 seconds and shows both.
  const at = (occurredAt: string) => auditEntry(1, { occurredAt, receivedAt: '2026-11-11T09:42:05.000Z' });
  expect([whenText(at('2026-11-11T09:41:05.000Z')), shortWhen(at('2026-11-11T09:41:05.000Z'))].join()).not.toContain('server');
  // The hour and the tens of the minutes are left open, because a time zone offset of whole or
  // half hours can change them.
  expect(whenText(at('2026-11-11T09:41:04.000Z'))).toMatch(
    /^On the computer: 11 Nov 2026, \d\d:\d1:04 · On the server: 11 Nov 2026, \d\d:\d2:05$/,
  );
  expect(shortWhen(at('2026-11-11T09:41:04.000Z'), '2026-11-12')).toMatch(/^11 Nov \d\d:\d1 · server 11 Nov \d\d:\d2$/);
});

test('an action without a text of its own is shown by its key', () => {
  const entry = auditEntry(1, { action: 'robot.steered' });
  expect([actionText(entry), whereText(entry)]).toEqual(['robot.steered', 'From the web or the server']);
});
