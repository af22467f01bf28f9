// The table of payments that the lab made, and what they were for.
import type { PaidOut, TabularReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { amount, build, left, section, summedSection, type TableMeta } from './build.ts';
import { formatDay } from './formats.ts';

type Payment = PaidOut['lines'][number];

export function paidOutKind({ vendorName, categoryName }: Pick<Payment, 'vendorName' | 'categoryName'>): string {
  return vendorName ? 'Vendor payment' : categoryName;
}

export function paidOutHow({ modeName, drawer }: Pick<Payment, 'modeName' | 'drawer'>): string {
  return drawer ? `${modeName} from the till` : modeName;
}

/** Sums up payments by kind, the largest sum first, then by name. */
export function paidOutByKind(lines: readonly Payment[]): { name: string; amountPaise: number }[] {
  return Array.from(Map.groupBy(lines, paidOutKind), ([name, payments]) => ({
    name,
    amountPaise: sum(payments, ({ amountPaise }) => amountPaise),
  })).sort((a, b) => b.amountPaise - a.amountPaise || a.name.localeCompare(b.name));
}

/** Sorts payments by day, the latest first. Within a day, the payment entered last comes first. */
function latestFirst(a: Payment, b: Payment): number {
  if (a.day !== b.day) return a.day < b.day ? 1 : -1;
  return Date.parse(b.recordedAt) - Date.parse(a.recordedAt);
}

export function paidOutTable({ lines }: PaidOut, meta: TableMeta): TabularReport {
  return build(meta, {
    title: 'Money paid out',
    sections: [
      summedSection(null, lines.toSorted(latestFirst), [
        left('Day', 2, line => formatDay(line.day), 'Total'),
        left('Paid to', 4, line => line.payee, ''),
        left('Note', 4, line => line.note ?? '', ''),
        left('Kind', 3, paidOutKind, ''),
        left('How', 2, paidOutHow, ''),
        amount('Amount', line => line.amountPaise),
        left('Entered by', 2, line => line.enteredBy, ''),
      ]),
      section('By kind', paidOutByKind(lines), [left('Kind', 6, kind => kind.name), amount('Amount', kind => kind.amountPaise)]),
    ],
  });
}
