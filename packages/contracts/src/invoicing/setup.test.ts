import { expect, it } from 'vitest';
import { clientsSetupSchema, invoicingSetupSchema } from './setup.ts';

const ID = '00000000-0000-0000-0000-000000000001';
const client = { id: ID, patientInvoiceChannelId: ID, name: 'City', clientPays: true, percentOffBp: null, hidden: false };
const vendor = { id: ID, name: 'Reagents', retired: false, phone: null };
const rate = { clientId: ID, itemKind: 'test', itemId: ID, rate: { kind: 'price', pricePaise: 100 } };
const setup = {
  revision: 7,
  taxRateBp: 0,
  invoiceCode: 'A',
  patientInvoiceChannels: [],
  clients: [client],
  rates: [rate],
  patientInvoiceDoctors: [],
  tags: [],
  paymentModes: [{ code: 'cash', name: 'Cash', hidden: false }],
  patientInvoiceDiscountReasons: [],
  vendors: [vendor],
};

it('drops unknown keys of a newer server', () => {
  const newer = {
    ...setup,
    theme: 'dark',
    clients: [{ ...client, tier: 1 }],
    rates: [{ ...rate, rate: { ...rate.rate, since: '2026-01-01' } }],
  };
  expect(invoicingSetupSchema.parse(newer)).toStrictEqual(setup);
});

it('requires the phone field for vendors but not for clients', () => {
  const { phone: _, ...withoutPhone } = vendor;
  expect(invoicingSetupSchema.safeParse({ ...setup, vendors: [withoutPhone] }).success).toBe(false);
});

it('users who only manage clients get no other parts of the setup', () => {
  const item = { shortCode: 'HB', name: 'Haemoglobin', listPricePaise: 150 };
  const { revision, patientInvoiceChannels, clients, paymentModes } = setup;
  expect(clientsSetupSchema.parse({ ...setup, rates: [{ ...rate, item }] })).toStrictEqual({
    revision,
    patientInvoiceChannels,
    clients,
    paymentModes,
    rates: [{ ...rate, item }],
  });
});
