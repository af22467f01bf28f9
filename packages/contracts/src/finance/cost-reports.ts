// Reports about the lab's spending: what tests cost, what outside labs charged and what was paid out.
import { z } from 'zod';
import { count, day, instant, money, uuid } from '../shared/index.ts';

export const priceAndCostRow = z.object({
  itemId: uuid,
  shortCode: z.string(),
  name: z.string(),
  count,
  pricePaise: money,
  costPaise: money,
  /** The number of sales without a known cost. */
  noCostCount: count,
});
export type PriceAndCostRow = z.infer<typeof priceAndCostRow>;

/** The prices and costs of what was sold. A package's price isn't divided among its tests. */
export const priceAndCostSchema = z.object({
  from: day,
  to: day,
  tests: z.array(priceAndCostRow),
  packages: z.array(priceAndCostRow),
  /** The total discount on invoices. The prices in the rows are those before the discount. */
  discountPaise: money,
});
export type PriceAndCost = z.infer<typeof priceAndCostSchema>;

/** An invoice from an outside lab. It is listed in a report only if the report includes all days that the invoice covers. */
export const outlabInvoiceSchema = z.object({
  id: uuid,
  invoiceNumber: z.string().nullable(),
  periodFrom: day,
  periodTo: day,
  /** The amount that the outside lab charged. */
  amountPaise: money,
  /** The cost of the tests sent to the outside lab in this period, according to this lab's own records. */
  ourCostPaise: money,
});

export const outlabCostRowSchema = z.object({
  vendorId: uuid,
  name: z.string(),
  /** The number of tests sent to the outside lab. Tests of cancelled invoices count too, since their samples were sent. */
  testCount: count,
  /** The number of tests that were sold as part of a package and have no price of their own. */
  packageTestCount: count,
  /** The number of tests for which no cost was known on the day of the invoice. */
  unpricedCount: count,
  /** The total price of the tests that weren't sold as part of a package. Cancelled invoices are left out. */
  billedPaise: money,
  /**
   * The cost of the tests whose price is in `billedPaise`. These tests were sold alone, not in a package. The margin is
   * calculated from these two amounts.
   */
  aloneCostPaise: money,
  /** The cost of all tests that were sent to this outside lab. */
  costPaise: money,
  invoices: z.array(outlabInvoiceSchema),
});
export type OutlabCostRow = z.infer<typeof outlabCostRowSchema>;

/**
 * A test that was sold alone, not in a package, for less than the outside lab's price. Sales of the same test at the same price
 * and cost are counted in one line.
 */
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
  /** The sum of all invoices, after discounts. Cancelled invoices are left out. */
  salesPaise: money,
  outlabs: z.array(outlabCostRowSchema),
  losses: z.array(outlabLossSchema),
});
export type OutlabCosts = z.infer<typeof outlabCostsSchema>;

/** The money that the lab paid out, by the date of payment. */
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
      /** Set if a vendor was paid. Such a payment isn't an expense: it only reduces what the lab owes. */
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
