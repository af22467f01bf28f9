// Lists discounts, and sums them up by the person who allowed them. Refused discounts are listed, but not counted.
import type { DiscountLine, DiscountsAndRefunds, TabularReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { amount, build, count, joinTexts, left, right, section, summedSection, type TableMeta } from './build.ts';
import { formatDay, percentOf } from './formats.ts';

export const DISCOUNT_STATUS: Record<DiscountLine['status'], string> = {
  applied: '',
  approved: 'Approved above limit',
  refused: 'Refused',
  waiting: 'Waiting for approval',
};

export interface PersonDiscounts {
  name: string;
  count: number;
  amountPaise: number;
  /** The gross total of the invoices on which this person allowed a discount. */
  grossPaise: number;
  aboveLimit: number;
}

/** The person responsible for a discount: whoever approved or refused it, and otherwise the person who gave it. */
export function allowedBy({ status, decidedBy, givenBy }: DiscountLine): string {
  return status === 'approved' || status === 'refused' ? (decidedBy ?? givenBy) : givenBy;
}

export function countedDiscount({ status, discountPaise }: Pick<DiscountLine, 'status' | 'discountPaise'>): number {
  return status === 'refused' ? 0 : discountPaise;
}

/**
 * Groups discounts by the person who allowed them. The people are sorted by their total amount, the largest first, and then by
 * name.
 */
export function discountsByPerson(discounts: readonly DiscountLine[]): PersonDiscounts[] {
  const counted = discounts.filter(({ status }) => status !== 'refused');
  return Array.from(Map.groupBy(counted, allowedBy), ([name, lines]) => ({
    name,
    count: lines.length,
    amountPaise: sum(lines, countedDiscount),
    grossPaise: sum(lines, ({ grossPaise }) => grossPaise),
    aboveLimit: lines.filter(({ status }) => status !== 'applied').length,
  })).sort((a, b) => b.amountPaise - a.amountPaise || a.name.localeCompare(b.name));
}

export function discountsTable({ discounts }: DiscountsAndRefunds, meta: TableMeta): TabularReport {
  const people = discountsByPerson(discounts);
  const allPaise = sum(people, ({ amountPaise }) => amountPaise);
  const allGrossPaise = sum(people, ({ grossPaise }) => grossPaise);
  const largestFirst = discounts.toSorted((a, b) => b.discountPaise - a.discountPaise);
  return build(meta, {
    title: 'Discounts',
    sections: [
      summedSection('By who allowed them', people, [
        left('Allowed by', 4, person => person.name, 'Total'),
        count('Discounts', person => person.count),
        amount('Amount', person => person.amountPaise),
        right('Average off', 2, person => percentOf(person.amountPaise, person.grossPaise), percentOf(allPaise, allGrossPaise)),
        count('Above a limit', person => person.aboveLimit, 2),
      ]),
      section('Every discount', largestFirst, [
        left('Day', 2, line => formatDay(line.day)),
        left('Invoice', 2, line => line.number),
        left('Patient', 4, patientAndItems),
        amount('Amount', line => line.discountPaise),
        right('Off', 1, line => percentOf(line.discountPaise, line.grossPaise)),
        left('Reason', 4, line => joinTexts([line.reasonName, line.note, DISCOUNT_STATUS[line.status]])),
        left('Allowed by', 3, allowedBy),
      ]),
    ],
  });
}

export const patientAndItems = ({ patientName, items }: { patientName: string; items: readonly string[] }): string =>
  `${patientName} - ${items.join(', ')}`;
