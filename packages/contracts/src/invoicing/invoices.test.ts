import { describe, expect, it } from 'vitest';
import { discountInputSchema, patientInvoicePlacedSchema, patientPaymentTakenSchema } from './invoices.ts';

const ID = '00000000-0000-0000-0000-000000000001';
const item = {
  id: ID,
  kind: 'test',
  itemId: ID,
  shortCode: '',
  name: 'Haemoglobin',
  pricePaise: 15_000,
  priority: 'routine',
  tags: [],
  sloMinutes: null,
};
const placed = {
  number: 'A-081126-1432-007',
  patientId: ID,
  patientInvoiceChannelId: ID,
  clientId: null,
  clientPays: false,
  patientInvoiceDoctorId: null,
  patientInvoiceDoctorName: null,
  tags: [],
  items: [item],
  discount: null,
  discountStatus: 'none',
  serviceChargePaise: 0,
  taxRateBp: 10_000,
  grossPaise: 15_000,
  discountPaise: 0,
  taxPaise: 0,
  totalPaise: 15_000,
  readyAt: '2026-11-08T16:00:00+05:30',
  labBusinessDay: '2026-11-08',
};

describe('a placed invoice', () => {
  it.each([
    ['as it is placed', {}],
    ['with 1000 items', { items: Array(1000).fill(item) }],
    ['with an item name of 200 units', { items: [{ ...item, name: 'x'.repeat(200) }] }],
  ])('is accepted %s', (_, fields) => {
    expect(patientInvoicePlacedSchema.safeParse({ ...placed, ...fields }).error).toBeUndefined();
  });

  it.each([
    ['the fields of the stored record', { id: ID, staffId: ID, placedAt: '2026-11-08T09:02:00Z' }],
    ['no items', { items: [] }],
    ['an item name of 201 units', { items: [{ ...item, name: 'x'.repeat(201) }] }],
    ['a tab in a typed doctor name', { patientInvoiceDoctorName: 'Dr A\tMBBS' }],
    ['51 tags', { tags: Array(51).fill('vip') }],
    ['a tax above the whole', { taxRateBp: 10_001 }],
    ['part of a paisa', { totalPaise: 15_000.5 }],
    ['a day that no calendar has', { labBusinessDay: '2026-02-29' }],
    ['an instant without an offset', { readyAt: '2026-11-08T16:00:00' }],
  ])('is refused with %s', (_, fields) => {
    expect(patientInvoicePlacedSchema.safeParse({ ...placed, ...fields }).success).toBe(false);
  });
});

it('refuses a percentage discount that also has an amount', () => {
  const percent = { kind: 'percent', basisPoints: 500, reasonCode: null, note: null };
  expect(discountInputSchema.parse(percent)).toEqual(percent);
  expect(discountInputSchema.safeParse({ ...percent, amountPaise: 500 }).success).toBe(false);
});

it('accepts a payment of at least one paisa, and a long payment mode code', () => {
  const payment = { patientInvoiceId: ID, amountPaise: 1, modeCode: 'x'.repeat(51), labBusinessDay: '2026-11-08' };
  expect(patientPaymentTakenSchema.parse(payment)).toEqual(payment);
  expect(patientPaymentTakenSchema.safeParse({ ...payment, amountPaise: 0 }).success).toBe(false);
});
