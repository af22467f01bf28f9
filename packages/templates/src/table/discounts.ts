// Who took how much off invoices. Refused discounts are listed, but nobody allowed them and they add to nothing.
import type { DiscountLine, DiscountsAndRefunds, TabularReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, joined, left, right, section, type TableMeta } from './build.ts';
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
  /** Of the invoices that the discounts are on. */
  grossPaise: number;
  aboveLimit: number;
}

/** Whoever decided on a discount answers for it; one that nobody had to decide on is its giver's. */
export function allowedBy({ status, decidedBy, givenBy }: DiscountLine): string {
  return status === 'approved' || status === 'refused' ? (decidedBy ?? givenBy) : givenBy;
}

/** A discount's amount as it counts in totals. */
export function countedDiscount({ status, discountPaise }: Pick<DiscountLine, 'status' | 'discountPaise'>): number {
  return status === 'refused' ? 0 : discountPaise;
}

/** Largest amount first, then by name. */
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
  const personCells = ({ name, count, amountPaise, grossPaise, aboveLimit }: PersonDiscounts) => [
    name,
    String(count),
    formatPaise(amountPaise),
    percentOf(amountPaise, grossPaise),
    String(aboveLimit),
  ];
  const everybody = {
    name: 'Total',
    count: sum(people, ({ count }) => count),
    amountPaise: sum(people, ({ amountPaise }) => amountPaise),
    grossPaise: sum(people, ({ grossPaise }) => grossPaise),
    aboveLimit: sum(people, ({ aboveLimit }) => aboveLimit),
  };
  const largestFirst = discounts.toSorted((a, b) => b.discountPaise - a.discountPaise);
  return build(meta, {
    title: 'Discounts',
    sections: [
      section(
        'By who allowed them',
        [left('Allowed by', 4), right('Discounts', 1), right('Amount (Rs)'), right('Average off'), right('Above a limit')],
        people.map(personCells),
        personCells(everybody),
      ),
      section(
        'Every discount',
        [
          left('Day', 2),
          left('Invoice', 2),
          left('Patient', 4),
          right('Amount (Rs)'),
          right('Off', 1),
          left('Reason', 4),
          left('Allowed by', 3),
        ],
        largestFirst.map(line => [
          formatDay(line.day),
          line.number,
          patientAndItems(line),
          formatPaise(line.discountPaise),
          percentOf(line.discountPaise, line.grossPaise),
          joined([line.reasonName, line.note, DISCOUNT_STATUS[line.status]]),
          allowedBy(line),
        ]),
      ),
    ],
  });
}

export const patientAndItems = ({ patientName, items }: { patientName: string; items: readonly string[] }): string =>
  `${patientName} - ${items.join(', ')}`;
