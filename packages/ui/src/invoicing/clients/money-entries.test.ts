/*
 * Runs tables of typed values through the payment and client form parsers and compares either the
 * parsed value or the problem text. The inputs also pin down which problem is reported first.
 */
import { expect, test } from 'vitest';
import { parseClientForm } from './client-form.tsx';
import { parseClientPayment } from './money-entries.ts';

/**
 * A valid entry that each case overrides in part. Its blank note must become null.
 */
const ENTRY = { amount: '₹ 2,500', day: '2026-11-08', note: '  ' };
const AMOUNT = 'Enter the amount in rupees, above zero, such as 5000 or 2500.50.';

// Two cases have two mistakes each: "0.00" without a payment mode reports the amount, and an empty
// day without a mode reports the mode.
test.each([
  [{}, 'cash', { amountPaise: 250_000, day: '2026-11-08', note: null }],
  [{ amount: '1500.5', note: ' Ref 1 ' }, 'cash', { amountPaise: 150_050, day: '2026-11-08', note: 'Ref 1' }],
  [{ amount: '0.00' }, '', { problem: AMOUNT }],
  [{ amount: '1.005' }, 'cash', { problem: AMOUNT }],
  [{ amount: '-5' }, 'cash', { problem: AMOUNT }],
  [{ amount: '1234567890' }, 'cash', { problem: AMOUNT }],
  [{ day: '' }, '', { problem: 'Choose how it was paid.' }],
  [{ day: '' }, 'cash', { problem: 'Enter the day it was paid.' }],
  [{ day: '1226-11-08' }, 'cash', { problem: 'The day paid lies before the year 2000. Check its year.' }],
  [{ day: '2026-11-09' }, 'cash', { problem: 'The day paid cannot be after today.' }],
])('reads the payment %o by "%s", or says what is wrong', (change, mode, read) => {
  expect(parseClientPayment({ ...ENTRY, ...change }, mode, '2026-11-08')).toEqual(read);
});

const PERCENT = 'Enter the percent off as 0 to 100, such as 10, or leave it empty.';
// Percents are saved in hundredths, so 10 becomes 1000. An empty field gives null, which is
// distinct from 0.
test.each([
  ['10%', 1000],
  ['0', 0],
  [' ', null],
  ['100', 10_000],
  ['100.5', PERCENT],
  ['-5', PERCENT],
  ['12.345', PERCENT],
])('reads the percent off "%s", or says what is wrong', (percentOff, saved) => {
  const read = parseClientForm({ patientInvoiceChannelId: 'c', name: ' Sai ', clientPays: true, percentOff, hidden: false });
  expect('problem' in read ? read.problem : read.client.percentOffBp).toBe(saved);
});
