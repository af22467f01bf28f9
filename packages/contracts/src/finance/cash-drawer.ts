// Records of counting a cash drawer and taking cash out of it.
import { z } from 'zod';
import { day, money, paise, positivePaise, uuid } from '../shared/index.ts';
import { note } from './voucher-entries.ts';

export const cashDrawerCountedSchema = z.strictObject({
  /** The amount that the drawer should have held. Negative if more was taken out than went in. */
  expectedPaise: money,
  countedPaise: paise,
  /** Why the counted amount differs from the expected one. */
  reason: note.nullable(),
  /** The staff id of a second person who checked the count. */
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
