/*
 * Checks payload schemas at their limits. Each row of the table pairs a payload that must pass
 * with a close variant that must be refused, so a failure points to one rule. The small builders
 * above the table fill in valid values for the remaining fields and let a row change the one it is
 * about. A second test compares parsed output with the input, because parsing also trims, fills in
 * and rearranges fields.
 */
import { expect, it } from 'vitest';
import type { z } from 'zod';
import { saveEquipmentSchema } from './catalog.ts';
import { tableFileSchema } from './files.ts';
import { statementHereSchema } from './finance.ts';
import { draftSchema } from './invoicing.ts';
import { collectSchema, reportSendSchema } from './laboratory.ts';
import { detailsSchema, expectedSchema, listSchema } from './patients.ts';
import { reasonSchema } from './shared.ts';
import { resolveConflictSchema } from './sync.ts';

const ID = '5f1c2d3e-0000-4000-8000-000000000001';
const patient = { name: 'Ravi', sex: 'male', phone: null, address: null };
const bornIn = (month: number) => ({ year: 1990, month, day: 1 });
/**
 * The same id is repeated, so the limits are tested on the number of entries, not on distinct
 * tests. Spread into `sent`, it replaces the single id there.
 */
const tests = (count: number) => ({ labTestIds: Array(count).fill(ID) });
const collected = (count: number) => ({
  ...tests(count),
  collectedBy: ID,
  collectedAt: '2026-12-03T04:00:00+05:30',
});
const sent = (change: object) => ({
  patientInvoiceId: ID,
  labTestIds: [ID],
  goAheadReason: null,
  phone: '919876543210',
  ...change,
});
/**
 * `from` stays at 1 January 2026. An end on 2 January 2027 is 366 days later and passes, while 3
 * January makes 367 days and is refused. An end equal to `from` also passes.
 */
const range = (to: string, change: object = {}) => ({ from: '2026-01-01T00:00:00Z', to, ...change });
const list = (fileName: string, rows = 1) => ({
  fileName,
  format: 'csv',
  columns: [{ label: 'Price', align: 'right' }],
  rows: Array(rows).fill(['5']),
});

// The reason of 500 letters is sent with a space on each side, 502 characters in all, and must
// still pass.
it.each<[string, z.ZodType, accepted: unknown, refused: unknown]>([
  ['the longest list of patients', listSchema, { limit: 500 }, { limit: 501 }],
  ['the shortest list of patients', listSchema, { limit: 1 }, { limit: 0 }],
  ['the most tests collected at once', collectSchema, collected(500), collected(501)],
  ['the fewest tests collected at once', collectSchema, collected(1), collected(0)],
  ['a reason to go ahead', reportSendSchema, sent({ goAheadReason: ` ${'a'.repeat(500)} ` }), sent({ goAheadReason: ' ' })],
  ['the most tests on a report', reportSendSchema, sent(tests(200)), sent(tests(201))],
  ['a number with its country', reportSendSchema, sent({}), sent({ phone: '9876543210' })],
  ['a number in digits alone', reportSendSchema, sent({}), sent({ phone: '+919876543210' })],
  ['a reason that says something', reasonSchema, { id: ID, reason: 'left' }, { id: ID, reason: ' ' }],
  ['a range of at most a year', statementHereSchema, range('2027-01-02T00:00:00Z'), range('2027-01-03T00:00:00Z')],
  ['a range that runs forward', statementHereSchema, range('2026-01-01T00:00:00Z'), range('2025-12-31T00:00:00Z')],
  ['no other computer', statementHereSchema, range('2026-01-02T00:00:00Z'), range('2026-01-02T00:00:00Z', { labComputerId: ID })],
  ['a file name without a folder', tableFileSchema, list('prices'), list('../prices')],
  ['a file as long as it can be read', tableFileSchema, list('prices', 5000), list('prices', 5001)],
  [
    'a month there is, in what the screen was given',
    expectedSchema,
    { version: 1, details: { ...patient, birth: bornIn(12) } },
    { version: 1, details: { ...patient, birth: bornIn(13) } },
  ],
])('accepts %s, and nothing else', (_, schema, accepted, refused) => {
  // Comparing the error itself, not just `success`, makes a failed test show what the schema
  // objected to.
  expect(schema.safeParse(accepted).error).toBeUndefined();
  expect(schema.safeParse(refused).success).toBe(false);
});

it('returns the completed payload', () => {
  const draft = {
    patientId: ID,
    patientInvoiceChannelId: ID,
    clientId: null,
    patientInvoiceDoctorId: null,
    patientInvoiceDoctorName: ' Dr Nair ',
    tags: [],
    items: [],
    discount: null,
    serviceChargePaise: null,
    patientPayments: [],
  };
  expect(draftSchema.parse(draft)).toEqual({ ...draft, patientInvoiceDoctorName: 'Dr Nair', clientPays: null });
  // A reason of spaces alone becomes an empty string here, whereas `reasonSchema` refuses it,
  // because that schema also sets a minimum length after trimming.
  expect(resolveConflictSchema.parse({ id: ID, choice: 'apply-mine', expected: null, reason: ' ' })).toMatchObject({
    reason: '',
  });
  // The id is split from the other fields, which arrive together as `body`.
  expect(saveEquipmentSchema.parse({ id: ID, name: 'Analyser', kind: 'machine' })).toEqual({
    id: ID,
    body: { name: 'Analyser', kind: 'machine' },
  });
  // An impossible date is accepted here, because the domain rules check dates.
  expect(detailsSchema.safeParse({ ...patient, age: { value: 3, unit: 'years' }, birth: bornIn(13) }).success).toBe(true);
});
