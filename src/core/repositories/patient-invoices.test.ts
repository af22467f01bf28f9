import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { cancellation, DAY, invoice, patient, payment, refund } from './records.fixture.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

test('an invoice and its money records are read as they were stored', () => {
  const { patientInvoices } = store.tx;
  const [item] = invoice('i1').items;
  if (!item) throw new Error('The fixture has an item');
  const placed = invoice('i1', {
    clientPays: true,
    tags: ['camp'],
    discount: { kind: 'percent', basisPoints: 1000, reasonCode: null, note: null },
    items: [
      { ...item, id: 'z', tags: ['home'] },
      { ...item, id: 'a', sloMinutes: null },
    ],
  });
  patientInvoices.savePatientInvoice(placed);
  expect(patientInvoices.findPatientInvoice('i1')).toStrictEqual(placed);
  expect(patientInvoices.findPatientInvoice('i2')).toBeNull();

  const { amountPaise: _amount, modeCode: _mode, ...base } = payment('d', 'i1', { labComputerId: null });
  const records = [
    { ...base, type: 'PatientInvoiceDiscountDecided', decision: 'refused' } as const,
    payment('c', 'i1'),
    refund('b', 'i1'),
    cancellation('a', 'i1'),
  ];
  for (const record of records) patientInvoices.addPatientInvoiceEvent(record);
  patientInvoices.addPatientInvoiceEvent(payment('first', 'i1', { occurredAt: '2026-11-08T08:59:59.999Z' }));
  expect(patientInvoices.events('i1')).toStrictEqual([
    payment('first', 'i1', { occurredAt: '2026-11-08T08:59:59.999Z' }),
    ...records,
  ]);
});

describe('the list', () => {
  const listed = (search?: string, limit = 10) => store.tx.patientInvoices.list({ search, limit }).map(({ id }) => id);

  test('shows the newest first, and finds invoices by number, day number, name and phone', () => {
    store.tx.patients.save(patient('meera', { name: 'Meera 50%', phone: '98470 12345' }));
    const { patientInvoices } = store.tx;
    patientInvoices.savePatientInvoice(invoice('old', { number: 'R1-071126-0900-007', placedAt: '2026-11-07T03:30:00.000Z' }));
    patientInvoices.savePatientInvoice(invoice('hers', { number: 'R1-081126-0900-107', patientId: 'meera' }));
    patientInvoices.savePatientInvoice(invoice('same', { number: 'AR1-081126-0900-007' }));
    patientInvoices.savePatientInvoice(invoice('new', { number: 'R1-081126-0901-0007', placedAt: '2026-11-08T09:01:00.000Z' }));
    const found: Record<string, string[]> = {
      '': ['new', 'same', 'hers', 'old'],
      'r1-7': ['new', 'old'],
      'R1-0107': ['hers'],
      '071126': ['old'],
      MEERA: ['hers'],
      'Mrs Meera': ['hers'],
      '12345': ['hers'],
      '9847012345': ['hers'],
      '%': ['hers'],
      _: [],
    };
    for (const [search, ids] of Object.entries(found)) expect(listed(search), search).toEqual(ids);
    expect(listed('R1', 2)).toEqual(['new', 'same']);
  });

  test('finds the few invoices that owe money among hundreds that don’t', () => {
    const { patientInvoices } = store.tx;
    const owing = [3, 120, 249];
    for (let n = 0; n < 250; n++) {
      const placedAt = new Date(Date.UTC(2026, 10, 8, 0, n)).toISOString();
      patientInvoices.savePatientInvoice(invoice(`i${n}`, { placedAt }));
      if (!owing.includes(n)) patientInvoices.addPatientInvoiceEvent(payment(`p${n}`, `i${n}`));
    }
    const due = (limit: number) => patientInvoices.list({ dueOnly: true, limit }).map(({ id }) => id);
    expect(due(5)).toEqual(['i249', 'i120', 'i3']);
    expect(due(2)).toEqual(['i249', 'i120']);
  });
});

describe('the day counter', () => {
  const next = () => store.tx.counter.next('R1', DAY);
  const held = (id: string, number: string, labBusinessDay = DAY) =>
    store.tx.patientInvoices.savePatientInvoice(invoice(id, { number, labBusinessDay }));

  test('continues after the highest number given or stored for the same code and day', () => {
    expect([next(), next()]).toEqual([1, 2]);
    held('a', 'R1-081126-0900-007');
    held('b', 'r1-081126-0900-050');
    held('c', 'R12-081126-0900-060');
    held('d', 'R1-071126-0900-070', '2026-11-07');
    held('e', 'R1-081126-0900-x80');
    expect([next(), next(), next()]).toEqual([8, 9, 10]);
    expect(store.tx.counter.next('R2', DAY)).toBe(1);
    held('f', 'R1-081126-2359-1000');
    expect(next()).toBe(1001);
  });

  test('gives a number again if the invoice that used it was refused', async () => {
    const refused = store.unitOfWork.run(tx => {
      tx.counter.next('R1', DAY);
      throw new Error('refused');
    });
    await expect(refused).rejects.toThrow('refused');
    expect(next()).toBe(1);
  });
});
