// A statement of the money received in a period, for the whole lab or for one of its computers. Both the server and lab computers
// calculate this statement.
import { z } from 'zod';
import { instant, money, uuid } from '../shared/index.ts';
import { cashDrawerCountRowSchema, cashDrawerRemovalRow } from './drawer-reports.ts';

export const invoiceRow = z.object({
  patientInvoiceId: uuid,
  number: z.string(),
  patientName: z.string(),
  clientName: z.string().nullable(),
  items: z.array(z.string()),
  totalPaise: money,
  discountPaise: money,
  netPaise: money,
  receivedPaise: money,
  pendingPaise: money,
  staffName: z.string(),
  placedAt: instant,
  /** True if a client of the lab pays the invoice instead of the patient. */
  credit: z.boolean(),
  cancelled: z.boolean(),
});
export type InvoiceRow = z.infer<typeof invoiceRow>;

const cashAndDigital = z.object({ cashPaise: money, digitalPaise: money });

/** A payment that was taken after the invoice had been placed. */
export const collectedRow = cashAndDigital.extend({
  patientPaymentId: uuid,
  patientInvoiceId: uuid,
  number: z.string(),
  patientName: z.string(),
  takenAt: instant,
  modeCode: z.string(),
  /** True if the invoice was placed before the period began. */
  olderPatientInvoice: z.boolean(),
});
export type CollectedRow = z.infer<typeof collectedRow>;

export const cancelledRow = z.object({
  patientInvoiceId: uuid,
  number: z.string(),
  patientName: z.string(),
  netPaise: money,
  reason: z.string(),
  at: instant,
});
export type CancelledRow = z.infer<typeof cancelledRow>;

export const collectionStatementSchema = z.object({
  /** All invoices created in the period. */
  invoices: z.array(invoiceRow),
  pendingCollected: z.array(collectedRow),
  cancelled: z.array(cancelledRow),
  summary: z.object({
    patientInvoiceCount: z.int(),
    netPaise: money,
    discountPaise: money,
    serviceChargePaise: money,
    taxPaise: money,
    creditPaise: money,
    cashAtInvoicingPaise: money,
    onlineAtInvoicingPaise: money,
    cancelledPaid: cashAndDigital.default({ cashPaise: 0, digitalPaise: 0 }),
    pendingMarkedPaise: money,
    pendingCollected: cashAndDigital.extend({ olderPatientInvoicesPaise: money }),
    stillUnpaidPaise: money,
    onlineTotalPaise: money,
    patientRefunds: cashAndDigital,
    drawerExpensesPaise: money,
    drawerIncomePaise: money,
    outsideDrawerExpensesPaise: money,
    netCashPaise: money,
  }),
  counts: z.array(cashDrawerCountRowSchema),
  removals: z.array(cashDrawerRemovalRow),
});
export type CollectionStatement = z.infer<typeof collectionStatementSchema>;
