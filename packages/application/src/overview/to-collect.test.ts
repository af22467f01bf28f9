import { expect, test } from 'vitest';
import { toCollect } from './to-collect.ts';

const owing = (n: number, placedAt = new Date(Date.UTC(2025, 2, 10, 4, n)).toISOString()) => ({
  patientInvoice: { id: `invoice-${n}`, number: `C1-100325-1000-${String(n).padStart(3, '0')}`, placedAt },
  state: { balanceDuePaise: 100 },
  patientName: n === 1 ? null : `Patient ${n}`,
});

test('the oldest invoices with a balance are listed, and the total counts all of them', () => {
  const lines = Array.from({ length: 59 }, (_, n) => owing(59 - n));
  const { rows, total } = toCollect([...lines, owing(0, '2025-03-10T08:00:00+05:30')]);
  expect(total).toBe(60);
  expect(rows.map(row => row.patientInvoiceId)).toEqual(Array.from({ length: 50 }, (_, n) => `invoice-${n}`));
  expect(rows[1]).toEqual({
    patientInvoiceId: 'invoice-1',
    number: 'C1-100325-1000-001',
    dayNumber: 'C1-001',
    patientName: '',
    placedAt: '2025-03-10T04:01:00.000Z',
    balanceDuePaise: 100,
  });
});
