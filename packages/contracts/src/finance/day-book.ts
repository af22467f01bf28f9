// The lab's day book as the server holds it, and the months that are closed on it. Every answer is open.
import { z } from 'zod';
import { count, day, instant, money, month, uuid } from '../shared/index.ts';
import { lateFor } from './drawer-reports.ts';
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
  late: lateFor,
  /** The part that does not count in the result: what a vendor was paid. */
  notInResultPaise: money,
  details: z.string(),
  /** The records that the line stands for. */
  refs: z.array(uuid),
  /** The running balance after the line. */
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
  /** Kept apart from the result. */
  apart: z.object({
    patientUnpaidPaise: money,
    clientsOwedPaise: money,
    vendorsOwedPaise: money,
    collectedOfSalesPaise: money,
    paidToVendorsPaise: money,
    vendorsUnbilledPaise: money,
  }),
  /** Records that came late for a closed month and count on another day. */
  countedElsewhere: z.array(uuid),
  /** The position in the lab's change log that the report reflects; text, since it may pass what a number holds. */
  asOfSeq: z.string(),
});
export type DayBookReport = z.infer<typeof dayBookReportSchema>;

export const moneyMonthSchema = z.object({
  month,
  /** "closable" has ended and is ready to close. */
  status: z.enum(['open', 'closable', 'closed']),
  closedAt: instant.nullable(),
  closedBy: uuid.nullable(),
  closedByName: z.string().nullable(),
  /** What should be settled before closing. */
  warnings: z
    .object({
      /** Not synced since the month ended. */
      computersBehind: z.array(z.object({ id: uuid, name: z.string(), lastSyncedAt: instant.nullable() })),
      openFlags: count,
      waitingDiscounts: count,
    })
    .nullable(),
});
export type MoneyMonth = z.infer<typeof moneyMonthSchema>;

/** A line entered after the close that moves money but not the result. */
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
  /** The money account that moved. */
  account: z.string(),
  amountPaise: money,
  /** It takes back a voided record. */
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
  /** Entered after the close, for a day of the month. */
  late: z.array(dayBookLineSchema.extend({ day: day.optional() })),
  lateVoided: z.array(voidedDayBookLineSchema),
  lateApart: z.array(lateApartLineSchema).default([]),
});
export type ClosedMonth = z.infer<typeof closedMonthSchema>;
