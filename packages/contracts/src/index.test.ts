import { expect, test } from 'vitest';
import { z } from 'zod';
import * as contracts from './index.ts';

/** Yields a schema and all schemas that it contains. */
function* parts(value: unknown, seen = new Set<unknown>()): Generator<z.core.$ZodType> {
  if (typeof value !== 'object' || value === null || seen.has(value)) return;
  seen.add(value);
  if (!(value instanceof z.core.$ZodType)) {
    for (const member of Object.values(value)) yield* parts(member, seen);
    return;
  }
  yield value;
  yield* parts({ ...value._zod.def, checks: undefined }, seen);
}

test('lengths of texts are limited in UTF-16 units, not by the length checks of zod', () => {
  const faulty = Object.entries(contracts).flatMap(([name, exported]) =>
    [...parts(exported)]
      .filter(part => part instanceof z.core.$ZodString)
      .flatMap(text => text._zod.def.checks ?? [])
      .map(check => check._zod.def)
      .filter(
        check => check.check === 'max_length' || (check.check === 'min_length' && !('minimum' in check && check.minimum === 1)),
      )
      .map(() => name),
  );
  expect([...new Set(faulty)]).toEqual([]);
});

const ID = '00000000-0000-0000-0000-000000000001';
const labBusinessDay = '2026-11-08';
const reason = 'Typed twice';
const refund = { patientInvoiceId: ID, amountPaise: 1, modeCode: 'cash', reason, labBusinessDay };
const vendorCharge = { vendorId: ID, amountPaise: 1, note: null, labBusinessDay };
const clientPayment = { id: ID, amountPaise: 1, modeCode: 'cash', paidOn: labBusinessDay, note: null };

test.each<[string, object, z.ZodType, object]>([
  ['a refund', { amountPaise: 0 }, contracts.patientRefundGivenSchema, refund],
  ['a client’s payment', { amountPaise: 0 }, contracts.clientPaymentRequestSchema, clientPayment],
  ['a vendor’s charge', { amountPaise: 0 }, contracts.vendorInvoiceReceivedSchema, vendorCharge],
  ['cash taken out', { amountPaise: 0 }, contracts.cashDrawerCashRemovedSchema, { amountPaise: 1, note: null, labBusinessDay }],
  // The reasons of refunds and cancellations are already trimmed, so only empty ones are refused.
  ['a refund', { reason: '' }, contracts.patientRefundGivenSchema, refund],
  ['a cancellation', { reason: '' }, contracts.patientInvoiceCancelledSchema, { patientInvoiceId: ID, reason, labBusinessDay }],
  ['a void', { reason: '  ' }, contracts.voucherEntryVoidedSchema, { voucherEntryId: ID, reason, labBusinessDay }],
  ['a vendor’s void', { reason: '  ' }, contracts.vendorEntryVoidedSchema, { vendorEntryId: ID, reason, labBusinessDay }],
  ['a client’s void', { reason: '  ' }, contracts.clientOpeningBalanceVoidRequestSchema, { reason }],
  ['a change of a person', { reason: '  ' }, contracts.requiredReasonRequestSchema, { reason }],
])('%s with %j is refused', (_, nothing, schema, payload) => {
  expect([payload, { ...payload, ...nothing }].map(given => schema.safeParse(given).success)).toEqual([true, false]);
});
