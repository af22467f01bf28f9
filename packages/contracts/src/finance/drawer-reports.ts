// Reports about cash drawers: counts, removals, differences and the ledger of a drawer.
import { z } from 'zod';
import { day, instant, money, paise, positivePaise, uuid } from '../shared/index.ts';

export const cashDrawerCountRowSchema = z.object({
  id: uuid,
  labComputerId: uuid,
  at: instant,
  expectedPaise: money,
  countedPaise: paise,
  reason: z.string().nullable(),
  countedBy: z.string(),
  /** Who checked the amount that `countedBy` had counted. Null if nobody did. */
  checkedBy: z.string().nullable(),
});
export type CashDrawerCountRow = z.infer<typeof cashDrawerCountRowSchema>;

export const cashDrawerRemovalRow = z.object({
  id: uuid,
  labComputerId: uuid,
  at: instant,
  amountPaise: positivePaise,
  note: z.string().nullable(),
  removedBy: z.string(),
});
export type CashDrawerRemovalRow = z.infer<typeof cashDrawerRemovalRow>;

/**
 * A count of a cash drawer that differed from the expected amount. The invoice code identifies the computer to which the drawer
 * belongs.
 */
export const cashMismatchSchema = cashDrawerCountRowSchema
  .omit({ labComputerId: true })
  .extend({ labComputerInvoiceCode: z.string() });
export type CashMismatch = z.infer<typeof cashMismatchSchema>;

export const cashRemovalSchema = cashDrawerRemovalRow
  .omit({ labComputerId: true })
  .extend({ labComputerInvoiceCode: z.string() });

/** The day to which a record belongs, if that day's month was closed before the record reached the server. Otherwise null. */
export const lateEntryDay = z.object({ belongsDay: day }).nullable();

/** The period isn't checked: if it ends before it starts, the result is empty. */
export const cashLedgerQuerySchema = z.strictObject({ labComputerId: uuid.optional(), from: instant, to: instant });
export type CashLedgerQuery = z.infer<typeof cashLedgerQuerySchema>;

export const cashLedgerSchema = z.object({
  /** The amount that the drawer should have held at the start of the period. */
  broughtForwardPaise: money,
  moves: z.array(
    z.object({
      kind: z.enum(['payment', 'refund', 'removal', 'expense', 'income']),
      amountPaise: paise,
      at: instant,
      details: z.string().nullable(),
      late: lateEntryDay.optional(),
      /** True if this line reverses an entry that was voided. */
      reversal: z.boolean().optional(),
    }),
  ),
  counts: z.array(cashDrawerCountRowSchema),
  /** The front-desk computers from which the user can choose. */
  counters: z.array(z.object({ id: uuid, code: z.string() })),
});
export type CashLedger = z.infer<typeof cashLedgerSchema>;
