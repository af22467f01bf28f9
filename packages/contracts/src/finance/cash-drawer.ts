// What happens to a counter's cash drawer beside payments: it is counted, and cash is taken out.
import { z } from 'zod';
import { day, money, paise, positivePaise, uuid } from '../shared/index.ts';
import { note } from './voucher-entries.ts';

export const cashDrawerCountedSchema = z.strictObject({
  /** What the drawer should have held at that moment; below zero when more was taken out than went in. */
  expectedPaise: money,
  countedPaise: paise,
  /** Why the count differs. */
  reason: note.nullable(),
  /** A second person, who checked the count. */
  checkedById: uuid.nullable(),
  labBusinessDay: day,
});
export type CashDrawerCounted = z.infer<typeof cashDrawerCountedSchema>;

export const cashDrawerCashRemovedSchema = z.strictObject({
  amountPaise: positivePaise,
  note: note.nullable(),
  labBusinessDay: day,
});
export type CashDrawerCashRemoved = z.infer<typeof cashDrawerCashRemovedSchema>;
