// What clients owed before the lab used this system, and the monthly statements issued to them.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { day, instant, money, month, paise, requiredText, uuid } from '../shared/index.ts';
import { note } from './voucher-entries.ts';

export const clientOpeningBalanceRequestSchema = z.strictObject({
  /** The id of the new opening balance, chosen by the sender. */
  id: uuid,
  amountPaise: paise,
  asOf: day,
  note: note.nullable(),
});
export type ClientOpeningBalanceRequest = z.infer<typeof clientOpeningBalanceRequestSchema>;

export const clientOpeningBalanceVoidRequestSchema = z.strictObject({ reason: requiredText(REASON_MAX) });
export type ClientOpeningBalanceVoidRequest = z.infer<typeof clientOpeningBalanceVoidRequestSchema>;

export const issueStatementRequestSchema = z.strictObject({ month, reason: note.nullable() });
export type IssueStatementRequest = z.infer<typeof issueStatementRequestSchema>;

export const clientStatementLineSchema = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('patient-invoice'),
    day,
    patientInvoiceId: uuid,
    number: z.string(),
    patientName: z.string(),
    tests: z.array(z.string()),
    amountPaise: money,
  }),
  z.object({
    kind: z.literal('cancellation'),
    day,
    patientInvoiceId: uuid,
    number: z.string(),
    patientName: z.string(),
    reason: z.string(),
    amountPaise: money,
  }),
  z.object({ kind: z.literal('payment'), day, modeCode: z.string(), note: z.string().nullable(), amountPaise: money }),
]);
export type ClientStatementLine = z.infer<typeof clientStatementLineSchema>;

/** A client's monthly statement as it was issued. Later changes don't affect it. */
export const clientStatementSchema = z.object({
  id: uuid,
  number: z.string(),
  clientName: z.string(),
  month,
  issuedAt: instant,
  issuedBy: z.string(),
  reason: z.string().nullable(),
  openingPaise: money,
  /** The sum of changes that were made to earlier months after their statements had been issued. */
  changesToEarlierPaise: money,
  lines: z.array(clientStatementLineSchema),
  billedPaise: money,
  cancelledPaise: money,
  paidPaise: money,
  closingPaise: money,
  inAdvancePaise: money,
});
export type ClientStatement = z.infer<typeof clientStatementSchema>;

export const outstandingReportSchema = z.array(
  z.object({
    clientId: uuid,
    name: z.string(),
    /** The amounts owed, by how long they have been unpaid. */
    buckets: z.object({ current: money, '1-month': money, '2-months': money, '3-plus': money }),
    /** The amount that the client has paid in advance. */
    inHandPaise: money,
    oldestUnpaidMonth: month.nullable(),
    lastClientPaymentOn: day.nullable(),
  }),
);
export type OutstandingReport = z.infer<typeof outstandingReportSchema>;
