// What clients are billed, pay and owe. A negative amount owed means that the client has paid in advance.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { day, letterText, money, paise, positivePaise, uuid } from '../shared/index.ts';
import { settingCode } from './invoices.ts';

export const clientPaymentRequestSchema = z.strictObject({
  id: uuid,
  amountPaise: positivePaise,
  modeCode: settingCode,
  paidOn: day,
  note: letterText(REASON_MAX).nullable(),
});
export type ClientPaymentRequest = z.infer<typeof clientPaymentRequestSchema>;

/** A client's billed and paid amounts in the current month, and the total amount that the client owes. */
export const clientBalanceSchema = z.object({
  clientId: uuid,
  name: z.string(),
  billedThisMonthPaise: money,
  paidThisMonthPaise: paise,
  owedPaise: money,
});
export type ClientBalance = z.infer<typeof clientBalanceSchema>;

/** True if the record was entered after its month was closed. */
const late = z.boolean();

const openingBalance = {
  id: uuid,
  asOf: day,
  amountPaise: paise,
  note: z.string().nullable(),
  voidReason: z.string().nullable(),
  late,
};

export const clientDayBookSchema = z.object({
  clientId: uuid,
  name: z.string(),
  owedPaise: money,
  broughtForwardPaise: money,
  lines: z.array(
    z.discriminatedUnion('kind', [
      z.object({
        kind: z.literal('patient-invoice'),
        patientInvoiceId: uuid,
        number: z.string(),
        date: day,
        patientName: z.string(),
        items: z.array(z.string()),
        totalPaise: paise,
        cancelled: z.boolean(),
        late,
      }),
      z.object({
        kind: z.literal('payment'),
        date: day,
        amountPaise: positivePaise,
        modeCode: z.string(),
        note: z.string().nullable(),
        late,
      }),
      z.object({ kind: z.literal('opening'), ...openingBalance, voided: z.boolean() }),
      z.object({ kind: z.literal('opening-void'), ...openingBalance }),
    ]),
  ),
});
export type ClientDayBook = z.infer<typeof clientDayBookSchema>;
