// Reports about the lab's sales in a period: a summary, and one report each for doctors, clients, tests and departments.
import { z } from 'zod';
import { count, day, money, upTo, uuid } from '../shared/index.ts';
import { checkDayRange } from './ranges.ts';

export const salesGroupBySchema = z.enum(['none', 'patient-invoice-channel', 'client', 'patient-invoice-doctor', 'tag', 'day']);
export type SalesGroupBy = z.infer<typeof salesGroupBySchema>;

const filterText = z.string().min(1).refine(upTo(100));

export const salesQuerySchema = z
  .strictObject({
    from: day,
    to: day,
    groupBy: salesGroupBySchema.default('none'),
    patientInvoiceChannelId: uuid.optional(),
    clientId: uuid.optional(),
    patientInvoiceDoctorName: filterText.optional(),
    tag: filterText.optional(),
  })
  .superRefine(checkDayRange);
export type SalesQuery = z.infer<typeof salesQuerySchema>;

export const salesFigures = z.object({
  grossPaise: money,
  discountPaise: money,
  cancellationsPaise: money,
  netPaise: money,
  serviceChargePaise: money,
  taxPaise: money,
  /** The amounts received, by payment mode code. */
  collectedByMode: z.record(z.string(), money),
  refundedPaise: money,
  outstandingPaise: money,
});
export type SalesFigures = z.infer<typeof salesFigures>;

export const salesSummarySchema = z.object({
  groups: z.array(z.object({ key: z.string(), label: z.string(), figures: salesFigures, patientInvoiceIds: z.array(uuid) })),
  total: salesFigures,
});
export type SalesSummary = z.infer<typeof salesSummarySchema>;

export const patientInvoiceDoctorReportSchema = z.array(
  z.object({
    patientInvoiceDoctor: z.string(),
    patientInvoiceCount: z.int(),
    testCount: z.int(),
    grossPaise: money,
    discountPaise: money,
    netPaise: money,
    collectedPaise: money,
    patientInvoiceIds: z.array(uuid),
  }),
);
export type PatientInvoiceDoctorReport = z.infer<typeof patientInvoiceDoctorReportSchema>;

export const clientReportSchema = z.array(
  z.object({
    client: z.string(),
    totalPaise: money,
    discountPaise: money,
    cashPaise: money,
    creditPaise: money,
    collectedPaise: money,
    balancePaise: money,
    cashDrawerCount: z.int(),
    creditCount: z.int(),
    totalCount: z.int(),
    patientInvoiceIds: z.array(uuid),
  }),
);
export type ClientReport = z.infer<typeof clientReportSchema>;

export const testReportSchema = z.array(
  z.object({ name: z.string(), count: z.int(), amountPaise: money, patientInvoiceIds: z.array(uuid) }),
);
export type TestReport = z.infer<typeof testReportSchema>;

export const departmentSalesSchema = z.object({
  from: day,
  to: day,
  rows: z.array(
    z.object({
      code: z.string(),
      name: z.string(),
      testCount: count,
      packageTestCount: count,
      salesPaise: money,
      costPaise: money.nullable(),
      noCostCount: count,
    }),
  ),
  /** The total discount on invoices. It isn't subtracted from the sales in `rows`. */
  discountPaise: money,
});
export type DepartmentSales = z.infer<typeof departmentSalesSchema>;
