// What a patient invoice comes to: the price of each item for the client who pays, the discount, the tax and the total.
import type { DiscountInput, PatientInvoiceDiscountDecided, PatientInvoicePlaced, Rate } from '@orvane/contracts';
import { sum } from '../finance/money-records.ts';
import { percentOf, percentOfToRupee } from './money-rounding.ts';

export type Totals = Pick<PatientInvoicePlaced, 'grossPaise' | 'discountPaise' | 'taxPaise' | 'totalPaise'>;

/** An invoice's totals as saved at placing, with what is needed to work them out again. */
export type SavedTotals = Totals & Pick<PatientInvoicePlaced, 'serviceChargePaise' | 'taxRateBp'>;

export type DiscountDecision = PatientInvoiceDiscountDecided['decision'];

/** What of an invoice's discount its amount follows from. */
export type DiscountValue = ValueOf<DiscountInput>;
type ValueOf<Input> = Input extends DiscountInput ? Omit<Input, 'reasonCode' | 'note'> : never;

export interface ItemPricing {
  listPricePaise: number;
  /** The client's own rate for this item. */
  itemRate: Rate | null;
  /** The client's share off every item that has no rate of its own. */
  clientPercentOffBp: number | null;
}

/** The price of one test or package. A share off, even of 0, gives whole rupees; without one the list price stands. */
export function itemPrice({ listPricePaise, itemRate, clientPercentOffBp }: ItemPricing): number {
  if (itemRate?.kind === 'price') return itemRate.pricePaise;
  const shareOff = itemRate ? itemRate.basisPoints : clientPercentOffBp;
  return shareOff === null ? listPricePaise : percentOfToRupee(listPricePaise, 10_000 - shareOff);
}

/** What a discount takes off, never more than the gross. */
export function discountPaise(grossPaise: number, discount: DiscountValue | null): number {
  if (!discount) return 0;
  const asked = discount.kind === 'percent' ? percentOfToRupee(grossPaise, discount.basisPoints) : discount.amountPaise;
  return Math.min(asked, grossPaise);
}

/** Does a person's limit allow this discount, or must it wait for an approver? */
export function withinLimit(discount: number, grossPaise: number, limitBp: number): boolean {
  return BigInt(discount) * 10_000n <= BigInt(limitBp) * BigInt(grossPaise);
}

export interface Charges {
  itemPrices: readonly number[];
  discount: DiscountValue | null;
  serviceChargePaise: number;
  taxRateBp: number;
}

/** An invoice's totals. The service charge takes neither discount nor tax. */
export function patientInvoiceTotals({ itemPrices, discount, serviceChargePaise, taxRateBp }: Charges): Totals {
  const gross = sum(itemPrices, price => price);
  const off = discountPaise(gross, discount);
  const tax = percentOf(gross - off, taxRateBp);
  return { grossPaise: gross, discountPaise: off, taxPaise: tax, totalPaise: gross - off + serviceChargePaise + tax };
}

/** The totals an invoice stands at once its discount is decided; every report takes its figures from here. */
export function decidedTotals(saved: SavedTotals, decision: DiscountDecision | null): Totals {
  const { grossPaise, discountPaise, taxPaise, totalPaise, serviceChargePaise, taxRateBp } = saved;
  if (decision !== 'refused') return { grossPaise, discountPaise, taxPaise, totalPaise };
  return patientInvoiceTotals({ itemPrices: [grossPaise], discount: null, serviceChargePaise, taxRateBp });
}
