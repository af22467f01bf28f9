// Calculates the totals of a patient invoice from the price of each item, the discount and the tax.
import type { DiscountInput, PatientInvoiceDiscountDecided, PatientInvoicePlaced, Rate } from '@orvane/contracts';
import { sum } from '../finance/money-records.ts';
import { percentOf, percentOfToRupee } from './money-rounding.ts';

export type Totals = Pick<PatientInvoicePlaced, 'grossPaise' | 'discountPaise' | 'taxPaise' | 'totalPaise'>;

/** An invoice's totals as saved when it was placed, with the fields needed to calculate them again. */
export type SavedTotals = Totals & Pick<PatientInvoicePlaced, 'serviceChargePaise' | 'taxRateBp'>;

export type DiscountDecision = PatientInvoiceDiscountDecided['decision'];

/** The fields of a discount that determine its amount. */
export type DiscountValue = ValueOf<DiscountInput>;
type ValueOf<Input> = Input extends DiscountInput ? Omit<Input, 'reasonCode' | 'note'> : never;

export interface ItemPricing {
  listPricePaise: number;
  /** The client's special rate for this item, if there is one. */
  itemRate: Rate | null;
  /** The client's general percentage off, in basis points. It applies to items without a special rate. */
  clientPercentOffBp: number | null;
}

/** Returns a client's price for one test or package. Prices with a percentage off, even 0%, are rounded to whole rupees. */
export function itemPrice({ listPricePaise, itemRate, clientPercentOffBp }: ItemPricing): number {
  if (itemRate?.kind === 'price') return itemRate.pricePaise;
  const shareOff = itemRate ? itemRate.basisPoints : clientPercentOffBp;
  return shareOff === null ? listPricePaise : percentOfToRupee(listPricePaise, 10_000 - shareOff);
}

/** The amount that a discount takes off, at most the gross amount. */
export function discountPaise(grossPaise: number, discount: DiscountValue | null): number {
  if (!discount) return 0;
  const asked = discount.kind === 'percent' ? percentOfToRupee(grossPaise, discount.basisPoints) : discount.amountPaise;
  return Math.min(asked, grossPaise);
}

/** Whether a discount is within a user's limit. A larger one must wait for an approver. */
export function withinLimit(discount: number, grossPaise: number, limitBp: number): boolean {
  return BigInt(discount) * 10_000n <= BigInt(limitBp) * BigInt(grossPaise);
}

export interface Charges {
  itemPrices: readonly number[];
  discount: DiscountValue | null;
  serviceChargePaise: number;
  taxRateBp: number;
}

/**
 * Calculates an invoice's totals. Neither discount nor tax applies to the service charge.
 *
 * Warning: a new rule in this function also changes invoices that already exist. If the discount of such an invoice is refused,
 * its totals are calculated again.
 */
export function patientInvoiceTotals({ itemPrices, discount, serviceChargePaise, taxRateBp }: Charges): Totals {
  const gross = sum(itemPrices, price => price);
  const off = discountPaise(gross, discount);
  const tax = percentOf(gross - off, taxRateBp);
  return { grossPaise: gross, discountPaise: off, taxPaise: tax, totalPaise: gross - off + serviceChargePaise + tax };
}

/** Returns an invoice's totals. The discount counts unless it was refused. All reports use these totals. */
export function decidedTotals(saved: SavedTotals, decision: DiscountDecision | null): Totals {
  const { grossPaise, discountPaise, taxPaise, totalPaise, serviceChargePaise, taxRateBp } = saved;
  if (decision !== 'refused') return { grossPaise, discountPaise, taxPaise, totalPaise };
  return patientInvoiceTotals({ itemPrices: [grossPaise], discount: null, serviceChargePaise, taxRateBp });
}
