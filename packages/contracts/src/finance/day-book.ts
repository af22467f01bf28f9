// The day book lists the lab's income and expenses by day. The amounts of a closed month no longer change.
import { z } from 'zod';
import { count, day, instant, money, month, uuid } from '../shared/index.ts';
import { lateEntryDay } from './drawer-reports.ts';
import { entryKind } from './voucher-entries.ts';

export const dayBookLineSchema = z.object({
  kind: z.enum([
    'sale',
    'cancelled',
    'refund',
    'expense',
    'income',
    'outlab-cost',
    'vendor-invoice',
    'outlab-difference',
    'vendor-payment',
  ]),
  plusPaise: money,
  minusPaise: money,
  late: lateEntryDay,
  /**
   * An amount that doesn't change the lab's profit, such as a payment to a vendor. The expense was already counted with the
   * vendor's invoice.
   */
  notInResultPaise: money,
  details: z.string(),
  /** The ids of the records that this line summarises. */
  refs: z.array(uuid),
  /** The running balance after this line. */
  balancePaise: money,
});
export type DayBookLine = z.infer<typeof dayBookLineSchema>;

export const voidedDayBookLineSchema = dayBookLineSchema.extend({ day, reason: z.string() });
export type VoidedDayBookLine = z.infer<typeof voidedDayBookLineSchema>;

export const dayBookReportSchema = z.object({
  days: z.array(z.object({ day, lines: z.array(dayBookLineSchema) })),
  plusPaise: money,
  minusPaise: money,
  netPaise: money,
  byCategory: z.array(z.object({ categoryId: uuid, name: z.string(), kind: entryKind, amountPaise: money })),
  sales: z.object({ patientPaysPaise: money, clientPaysPaise: money, taxPaise: money }),
  voided: z.array(voidedDayBookLineSchema),
  /** Sums that are shown separately because they aren't part of the lab's result (its profit or loss). */
  apart: z.object({
    patientUnpaidPaise: money,
    clientsOwedPaise: money,
    vendorsOwedPaise: money,
    collectedOfSalesPaise: money,
    paidToVendorsPaise: money,
    vendorsUnbilledPaise: money,
  }),
  /**
   * The ids of records that reached the server after their month was closed. Their amounts count on the day of arrival, not on
   * the record's own day.
   */
  countedElsewhere: z.array(uuid),
  /**
   * The report is calculated from the server's log up to this position. The position is a string, because it may be too large for
   * a number.
   */
  asOfSeq: z.string(),
});
export type DayBookReport = z.infer<typeof dayBookReportSchema>;

export const moneyMonthSchema = z.object({
  month,
  /** `closable` means that the month has ended and can be closed. */
  status: z.enum(['open', 'closable', 'closed']),
  closedAt: instant.nullable(),
  closedBy: uuid.nullable(),
  closedByName: z.string().nullable(),
  /** Problems that should be solved before the month is closed. */
  warnings: z
    .object({
      /** Computers that haven't synced since the month ended. */
      computersBehind: z.array(z.object({ id: uuid, name: z.string(), lastSyncedAt: instant.nullable() })),
      openFlags: count,
      waitingDiscounts: count,
    })
    .nullable(),
});
export type MoneyMonth = z.infer<typeof moneyMonthSchema>;

/** A payment or other amount that doesn't change the lab's profit. It arrived, or was voided, after its month was closed. */
export const lateApartLineSchema = z.object({
  kind: z.enum([
    'payment',
    'refund',
    'client-payment',
    'removal',
    'count-difference',
    'vendor-payment',
    'vendor-invoice',
    'opening',
    'other',
  ]),
  day,
  belongsDay: day,
  details: z.string(),
  /** The name of the account that the money went into or out of, such as "Bank". */
  account: z.string(),
  amountPaise: money,
  /** True if the line cancels the amount of a record that was voided. */
  reversal: z.boolean(),
  refs: z.array(uuid),
});
export type LateApartLine = z.infer<typeof lateApartLineSchema>;

export const closedMonthSchema = z.object({
  month,
  closedAt: instant,
  closedBy: uuid,
  closedByName: z.string(),
  accounts: z.array(
    z.object({
      key: z.string(),
      ref: z.string().nullable(),
      name: z.string(),
      kind: z.enum(['asset', 'liability', 'income', 'expense', 'equity']),
      debitPaise: money,
      creditPaise: money,
      closingPaise: money,
    }),
  ),
  resultPaise: money,
  /** Entries that belong to the closed month but reached the server after it was closed. */
  late: z.array(dayBookLineSchema.extend({ day: day.optional() })),
  lateVoided: z.array(voidedDayBookLineSchema),
  lateApart: z.array(lateApartLineSchema).default([]),
});
export type ClosedMonth = z.infer<typeof closedMonthSchema>;
