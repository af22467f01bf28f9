/*
 * Tests who can confirm a handover, for how long and how often. Each test remembers a print, which
 * yields an id, and then confirms it with that id. The clock is the variable `now`, which is reset
 * before each test and moved by hand. The helper `confirm` turns success and refusal into strings
 * that can be compared.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { CONFIRM_KEEP_MS, Confirmations, type Given } from './confirmations.ts';

const PRINTERS = ['patient-invoice-reports.print'];
const report: Given = {
  patientInvoiceId: 'invoice',
  document: 'patient-invoice-report',
  tests: [{ labTestId: 'test', version: 1 }],
  phone: null,
  goAheadReason: null,
};
/**
 * Differs from `report` in the kind of document, which decides the permission needed: the table
 * below confirms an invoice with `patient-invoices.manage`, but not a report.
 */
const invoice: Given = { ...report, document: 'patient-invoice', tests: [] };

let now: number;
let confirmations: Confirmations;
beforeEach(() => {
  now = Date.parse('2026-11-10T09:00:00Z');
  // The function reads `now` at each call, so a test can move the time after this object is
  // created.
  confirmations = new Confirmations(() => now);
});

type Confirming = Parameters<Confirmations['confirm']>[0];

/** Confirms a print as the person who printed it, unless `change` says otherwise. Returns "recorded" or the error code. */
async function confirm(confirmId: string, change: Partial<Confirming> = {}, record = vi.fn(async () => {})): Promise<string> {
  try {
    // `change` is spread last, so that it replaces the defaults, including the id.
    await confirmations.confirm({ how: 'printed', confirmId, actorId: 'meera', permissions: PRINTERS, ...change }, record);
    expect(record).toHaveBeenCalledOnce();
    return 'recorded';
  } catch (error) {
    expect(record).not.toHaveBeenCalled();
    // An error without a code isn't a refusal, so it fails the test instead of being returned as
    // an outcome.
    return error instanceof Error && 'code' in error ? String(error.code) : expect.fail();
  }
}

// The columns are the title, what was printed, the changes to the confirmation, the milliseconds
// that pass, and the outcome. The time limit is inclusive: exactly `CONFIRM_KEEP_MS` is still in
// time, one millisecond more is too late.
it.each<[string, Given, Partial<Confirming>, number, string]>([
  ['at once', report, {}, 0, 'recorded'],
  ['a day later', report, {}, CONFIRM_KEEP_MS, 'recorded'],
  ['a moment after that', report, {}, CONFIRM_KEEP_MS + 1, 'NOTHING_TO_CONFIRM'],
  ['by someone else', report, { actorId: 'suresh' }, 0, 'NOTHING_TO_CONFIRM'],
  ['as sent, though it was printed', report, { how: 'whatsapp' }, 0, 'NOTHING_TO_CONFIRM'],
  ['under an unknown id', report, { confirmId: 'unknown' }, 0, 'NOTHING_TO_CONFIRM'],
  ['by someone who may no longer print reports', report, { permissions: ['patient-invoices.manage'] }, 0, 'FORBIDDEN'],
  ['an invoice, by the same person', invoice, { permissions: ['patient-invoices.manage'] }, 0, 'recorded'],
])('a print can be confirmed only by the right person and in time: %s', async (_, given, change, later, outcome) => {
  const id = confirmations.remember('printed', given, 'meera');
  now += later;
  expect(await confirm(id, change)).toBe(outcome);
  // After a refusal, the print can still be confirmed. After it was recorded, it can't be confirmed again.
  now -= later;
  // The clock is back at the time of printing, so even the row that was too late expects
  // "recorded" here. A refusal for lateness must therefore not discard the print.
  expect(await confirm(id)).toBe(outcome === 'recorded' ? 'NOTHING_TO_CONFIRM' : 'recorded');
});

it('two confirmations at the same time record the handover once', async () => {
  const id = confirmations.remember('printed', report, 'meera');
  // Both calls start before either has finished. The second is refused only if the first claims
  // the print before it waits for `record`.
  expect(await Promise.all([confirm(id), confirm(id)])).toEqual(['recorded', 'NOTHING_TO_CONFIRM']);
});

it('a confirmation that couldn’t be recorded can be repeated', async () => {
  const id = confirmations.remember('printed', report, 'meera');
  const failing = async () => Promise.reject(new Error('disk full'));
  const confirming = { how: 'printed', confirmId: id, actorId: 'meera', permissions: PRINTERS } as const;
  // Calls the method directly, because the helper would fail on an error without a code. The error
  // must arrive unchanged, and the print must become available again for the confirmation below.
  await expect(confirmations.confirm(confirming, failing)).rejects.toThrow('disk full');
  expect(await confirm(id)).toBe('recorded');
});
