// What the lab spent beside what it billed: the cost of tests, what outlabs charged, and the money paid out. Every answer is open.
import { z } from 'zod';
import { count, day, instant, money, uuid } from '../shared/index.ts';

export const priceAndCostRow = z.object({
  itemId: uuid,
  shortCode: z.string(),
  name: z.string(),
  count,
  pricePaise: money,
  costPaise: money,
  /** Sold with no cost known. */
  noCostCount: count,
});
export type PriceAndCostRow = z.infer<typeof priceAndCostRow>;

/** A package's price stays with the package; it is not split across its tests. */
export const priceAndCostSchema = z.object({
  from: day,
  to: day,
  tests: z.array(priceAndCostRow),
  packages: z.array(priceAndCostRow),
  /** The invoices' discount, which no row carries. */
  discountPaise: money,
});
export type PriceAndCost = z.infer<typeof priceAndCostSchema>;

/** An outlab's own invoice whose period lies inside the report's days. */
export const outlabInvoiceSchema = z.object({
  id: uuid,
  invoiceNumber: z.string().nullable(),
  periodFrom: day,
  periodTo: day,
  /** What the outlab charged. */
  amountPaise: money,
  /** What the lab makes it for the tests it sent in that period. */
  ourCostPaise: money,
});

export const outlabCostRowSchema = z.object({
  vendorId: uuid,
  name: z.string(),
  /** Every test sent, those of cancelled invoices too: the sample went. */
  testCount: count,
  /** Sent as part of a package, hence without a price of their own. */
  packageTestCount: count,
  /** Without a rate on their day. */
  unpricedCount: count,
  /** Billed for tests sold on their own, on invoices that stand. */
  billedPaise: money,
  /** The cost of those same tests, so that a margin compares like with like. */
  aloneCostPaise: money,
  /** The cost of every test sent. */
  costPaise: money,
  invoices: z.array(outlabInvoiceSchema),
});
export type OutlabCostRow = z.infer<typeof outlabCostRowSchema>;

/** A test sold on its own below what the outlab charges for it: one line for each test, outlab, price and rate. */
export const outlabLossSchema = z.object({
  testId: uuid,
  testName: z.string(),
  vendorId: uuid,
  vendorName: z.string(),
  pricePaise: money,
  costPaise: money,
  count: z.int().min(1),
});
export type OutlabLoss = z.infer<typeof outlabLossSchema>;

export const outlabCostsSchema = z.object({
  from: day,
  to: day,
  /** The net of the invoices that stand. */
  salesPaise: money,
  outlabs: z.array(outlabCostRowSchema),
  losses: z.array(outlabLossSchema),
});
export type OutlabCosts = z.infer<typeof outlabCostsSchema>;

/** Payments that left the lab, each on the day it went out. */
export const paidOutSchema = z.object({
  from: day,
  to: day,
  lines: z.array(
    z.object({
      id: uuid,
      day,
      recordedAt: instant,
      payee: z.string(),
      note: z.string().nullable(),
      categoryName: z.string(),
      /** Set when it pays a vendor: the vendor's invoice was the expense, this only lowers what is owed. */
      vendorName: z.string().nullable(),
      modeCode: z.string(),
      modeName: z.string(),
      drawer: z.boolean(),
      amountPaise: money,
      enteredBy: z.string(),
    }),
  ),
});
export type PaidOut = z.infer<typeof paidOutSchema>;
