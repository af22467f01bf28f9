import type { Flag } from '@orvane/application';
import { idOf } from './made-up-lab.ts';

/** A flag for a payment that was higher than the amount due. */
export const flag = (number: number, change: Partial<Flag> = {}): Flag => ({
  id: idOf(number),
  code: 'PATIENT_PAYMENT_EXCEEDS_BALANCE',
  area: 'money',
  aggregateType: 'patient-payment',
  aggregateId: idOf(2),
  detail: {},
  raisedAt: '2026-11-08T04:30:00.000Z',
  settled: null,
  ...change,
});
