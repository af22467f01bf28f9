/*
 * Checks the wording of the sync status and of refused changes as plain functions, without
 * rendering anything. The status tests lay a few changed fields over IN_STEP, a status with
 * nothing wrong, and compare the resulting words. The last test passes one list of mixed records
 * through notSentLines and compares all the lines at once.
 */
import type { ConflictItem, SyncStatus } from '@orvane/application';
import { expect, test } from 'vitest';
import { IN_STEP } from '../../page/made-up-lab.ts';
import { notSentLines } from './not-sent.ts';
import { alarmFor, lampTone, wordsFor } from './sync-status-words.ts';

// The columns are the row's name, the changed fields, the lamp's tone, the short text, the alarm
// and the problems. A clock at -1440 minutes is no longer under a day, so it is rounded to "1 day
// behind", while 330 stays "5 h 30 min ahead". An error removes "synced" from the short text, as
// the SERVER_ERROR row shows. A held change still turns the lamp to warn because refused is 1, but
// raises no alarm and no problem.
test.each<[string, Partial<SyncStatus>, string, string, string | null, string[]]>([
  ['in step', {}, 'ok', 'Online · synced', null, []],
  ['three on their way', { pending: 3 }, 'ok', 'Online · 3 waiting', null, []],
  // After a start or after sleep, the server has responded, but the last complete sync was long ago.
  ['still fetching', { syncedRecently: false }, 'idle', 'Checking sync…', null, []],
  ['offline', { online: false, lastError: 'OFFLINE', pending: 1 }, 'warn', 'Offline · 1 waiting', null, []],
  ['a fault', { lastError: 'SERVER_ERROR' }, 'warn', 'Online', 'Sync problem', ['Sync problem: SERVER_ERROR']],
  ['no room', { lastError: 'DISK_FULL' }, 'warn', 'Online', 'Disk full', ['The disk is full. Free some space, then try again.']],
  [
    'retired',
    { blocked: true, lastError: 'LAB_COMPUTER_RETIRED' },
    'warn',
    'Online',
    'Computer retired',
    ['This computer was retired, so nothing more can be saved on it. Use another computer.'],
  ],
  [
    'one turned away',
    { refused: 1, turnedAway: [{ reason: 'SOMETHING_NEW', count: 1 }] },
    'warn',
    'Online · synced',
    'Needs support',
    ['This computer needs an update or support'],
  ],
  [
    'a clock that lost a day',
    { clockAheadMinutes: -1440 },
    'warn',
    'Online · synced',
    'Clock is wrong',
    ['This computer’s clock is 1 day behind. Correct it: what is saved here gets the wrong time.'],
  ],
  [
    'a clock on another time zone',
    { clockAheadMinutes: 330 },
    'warn',
    'Online · synced',
    'Clock is wrong',
    ['This computer’s clock is 5 h 30 min ahead. Correct it: what is saved here gets the wrong time.'],
  ],
  ['one held', { refused: 1, turnedAway: [{ reason: 'HELD_BY_UNIT', count: 1 }] }, 'warn', 'Online · synced', null, []],
])('the words for the sync status: %s', (_, change, tone, short, alarm, problems) => {
  const status = { ...IN_STEP, ...change };
  const words = wordsFor(status);
  // Passing false for unreadable lets the tone depend on the status alone.
  expect([lampTone(status, false), words.short, alarmFor(status), words.problems]).toEqual([tone, short, alarm, problems]);
});

test('there is one line for each reason why changes are waiting, with their number', () => {
  const turnedAway = [
    { reason: 'HELD_BY_UNIT', count: 1 },
    { reason: 'REFUSED', count: 3 },
  ];
  // The 4 is taken from refused, not added up from the reasons, so the test keeps both in
  // agreement (1 + 3). A number in brackets appears only above 1, hence "Held:" without one.
  expect(wordsFor({ ...IN_STEP, refused: 4, turnedAway })).toMatchObject({
    notSent: '4 changes not sent',
    waiting: ['Held: Waiting: held with the rest of its save.', 'Not sent (3): The server refused this.'],
  });
});

test('every refused change is named with its reason, except changes to patients', () => {
  const item = { id: 'a', kind: 'refused', author: 'Asha', occurredAt: '2026-11-08T04:30:00Z' } as const;
  // These fields include none of the keys that lineOf looks for (invoicing, lab, finance, flag),
  // so it returns null and the line is dropped, whichever kind the item has.
  const patient = {
    patientName: 'Ravi Menon',
    mine: { name: 'Ravi Menon', sex: 'male', birth: { year: 1984, month: null, day: null }, phone: null, address: null },
    current: null,
    reason: null,
    waiting: false,
    isRegistration: false,
    syncing: false,
    laterChanges: 0,
    hasInvoices: false,
  } as const;
  const lab = { labTestId: null, results: null, remark: null };
  // The kind of change "toString" is deliberate: it is a member that objects inherit, and must
  // give the general name "Finance record".
  const items: ConflictItem[] = [
    {
      ...item,
      invoicing: {
        refused: 'patient-payment',
        patientInvoiceNumber: null,
        amountPaise: 5000,
        reasonCode: 'PATIENT_PAYMENT_EXCEEDS_BALANCE',
      },
    },
    { ...item, lab: { ...lab, refused: 'LabTestReleased', patientInvoiceNumber: 'R1-7', reasonCode: 'HELD_BY_UNIT' } },
    { ...item, finance: { refused: 'toString', amountPaise: null, labBusinessDay: null, reasonCode: null } },
    { ...item, finance: { refused: 'cash-drawer-count', amountPaise: 5000, labBusinessDay: '2026-11-08', reasonCode: null } },
    { ...item, ...patient },
    { ...item, ...patient, kind: 'conflict' },
  ];
  // Six items leave four lines, in their original order. 5000 paise become ₹50 for the cash count,
  // while a missing amount and day leave no gap or comma behind.
  expect(notSentLines(items)).toEqual([
    'Payment on an invoice not on this computer — turned away: This payment was more than the balance due when it reached the server.',
    'Release on R1-7 — held with the rest of its save',
    'Finance record — turned away: The server refused this.',
    'Cash count ₹50, 2026-11-08 — turned away: The server refused this.',
  ]);
});
