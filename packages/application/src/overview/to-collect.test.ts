import { expect, test } from 'vitest';
import type { WorkInvoiceLine } from '../store/index.ts';
import { toCollect } from './to-collect.ts';

function line(n: number, fields: Partial<WorkInvoiceLine> = {}): WorkInvoiceLine {
  return {
    patientInvoiceId: `invoice-${n}`,
    dayNumber: `C1-${n}`,
    number: `C1-100325-1000-${n}`,
    placedAt: new Date(Date.UTC(2025, 2, 10, 4, n)).toISOString(),
    patient: { id: 'patient', name: `Patient ${n}`, sex: 'other', age: { value: 1, unit: 'years' }, phone: null, held: true },
    patientInvoiceDoctorName: null,
    clientName: null,
    clientPays: false,
    priority: 'routine',
    tests: [],
    items: [],
    stage: 'ready',
    readyAt: null,
    revisedReadyAt: null,
    balanceDuePaise: 100,
    cancelled: false,
    revisedSincePatientInvoiceHandover: false,
    ...fields,
  };
}

test('invoices to collect on are the oldest that owe, each once, and all of them counted', () => {
  const lines = Array.from({ length: 59 }, (_, n) => line(59 - n));
  const { rows, total } = toCollect([
    line(100, { cancelled: true }),
    line(101, { balanceDuePaise: 0 }),
    ...lines,
    line(30),
    line(0, { placedAt: '2025-03-10T08:00:00+05:30' }),
  ]);
  expect(total).toBe(60);
  expect(rows.map(row => row.dayNumber)).toEqual(Array.from({ length: 50 }, (_, n) => `C1-${n}`));
  expect(rows[1]).toEqual({
    patientInvoiceId: 'invoice-1',
    number: 'C1-100325-1000-1',
    dayNumber: 'C1-1',
    patientName: 'Patient 1',
    placedAt: '2025-03-10T04:01:00.000Z',
    balanceDuePaise: 100,
  });
});
