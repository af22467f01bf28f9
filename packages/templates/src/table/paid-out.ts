// The payments that left the lab, and what they were for.
import type { PaidOut, TabularReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, left, right, section, type TableMeta } from './build.ts';
import { formatDay } from './formats.ts';

type Payment = PaidOut['lines'][number];

export function paidOutKind({ vendorName, categoryName }: Pick<Payment, 'vendorName' | 'categoryName'>): string {
  return vendorName ? 'Vendor payment' : categoryName;
}

export function paidOutHow({ modeName, drawer }: Pick<Payment, 'modeName' | 'drawer'>): string {
  return drawer ? `${modeName} from the till` : modeName;
}

/** Largest sum first, then by name. */
export function paidOutByKind(lines: readonly Payment[]): { name: string; amountPaise: number }[] {
  return Array.from(Map.groupBy(lines, paidOutKind), ([name, payments]) => ({
    name,
    amountPaise: sum(payments, ({ amountPaise }) => amountPaise),
  })).sort((a, b) => b.amountPaise - a.amountPaise || a.name.localeCompare(b.name));
}

/** Latest day first; within a day what was entered last, as instants. */
function latestFirst(a: Payment, b: Payment): number {
  if (a.day !== b.day) return a.day < b.day ? 1 : -1;
  return Date.parse(b.recordedAt) - Date.parse(a.recordedAt);
}

export function paidOutTable({ lines }: PaidOut, meta: TableMeta): TabularReport {
  const columns = [
    left('Day', 2),
    left('Paid to', 4),
    left('Note', 4),
    left('Kind', 3),
    left('How', 2),
    right('Amount (Rs)'),
    left('Entered by', 2),
  ];
  const rows = lines
    .toSorted(latestFirst)
    .map(line => [
      formatDay(line.day),
      line.payee,
      line.note ?? '',
      paidOutKind(line),
      paidOutHow(line),
      formatPaise(line.amountPaise),
      line.enteredBy,
    ]);
  const total = formatPaise(sum(lines, ({ amountPaise }) => amountPaise));
  return build(meta, {
    title: 'Money paid out',
    sections: [
      section(null, columns, rows, ['Total', '', '', '', '', total, '']),
      section(
        'By kind',
        [left('Kind', 6), right('Amount (Rs)')],
        paidOutByKind(lines).map(({ name, amountPaise }) => [name, formatPaise(amountPaise)]),
      ),
    ],
  });
}
