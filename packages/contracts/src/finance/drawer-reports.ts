// Cash drawers as the office reads them: counts, removals, mismatches and a drawer's ledger. Every answer is open.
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
  /** A second person. */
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

/** A count that differed from what was expected, named by its counter's invoice code. */
export const cashMismatchSchema = cashDrawerCountRowSchema
  .omit({ labComputerId: true })
  .extend({ labComputerInvoiceCode: z.string() });
export type CashMismatch = z.infer<typeof cashMismatchSchema>;

export const cashRemovalSchema = cashDrawerRemovalRow
  .omit({ labComputerId: true })
  .extend({ labComputerInvoiceCode: z.string() });

/** The day of a closed month that a line recorded afterwards belongs to. */
export const lateFor = z.object({ belongsDay: day }).nullable();

/** Carries no range check: a range in the wrong order finds nothing. */
export const cashLedgerQuerySchema = z.strictObject({ labComputerId: uuid.optional(), from: instant, to: instant });
export type CashLedgerQuery = z.infer<typeof cashLedgerQuerySchema>;

export const cashLedgerSchema = z.object({
  /** What the drawer should have held when the range began. */
  broughtForwardPaise: money,
  moves: z.array(
    z.object({
      kind: z.enum(['payment', 'refund', 'removal', 'expense', 'income']),
      amountPaise: paise,
      at: instant,
      details: z.string().nullable(),
      late: lateFor.optional(),
      /** An entry that was voided after it moved the drawer, turned round. */
      reversal: z.boolean().optional(),
    }),
  ),
  counts: z.array(cashDrawerCountRowSchema),
  /** The counters to choose between. */
  counters: z.array(z.object({ id: uuid, code: z.string() })),
});
export type CashLedger = z.infer<typeof cashLedgerSchema>;
