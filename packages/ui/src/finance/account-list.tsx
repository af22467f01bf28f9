// Rows for the lists of clients and vendors. Each row shows the amount owed.
import { isPartOfName, sum } from '@orvane/domain';
import { type MailboxItem, Pill, type PillTone } from '@orvane/ui-kit';
import { owedAside } from './owed-text.ts';

type Account = { id: string; name: string; owedPaise: number };

export function filterAccounts<Row extends Account>(rows: readonly Row[], words: string, order: string): Row[] {
  const byName = (a: Row, b: Row) => a.name.localeCompare(b.name);
  return rows
    .filter(({ name }) => isPartOfName(words, [name]))
    .sort(order === 'name' ? byName : (a, b) => b.owedPaise - a.owedPaise || byName(a, b));
}

/** The sum of all positive balances. An advance on one account doesn't reduce what is owed on another. */
export const totalOwed = (rows: readonly Account[]): number => sum(rows, ({ owedPaise }) => Math.max(owedPaise, 0));

/** The badge in a list row, such as "Owes". */
export type RowPill = { tone: PillTone; label: string };

type RowLook = { detail: string; muted: boolean; pill: RowPill | null };

export const accountRow = ({ id, name, owedPaise }: Account, { detail, muted, pill }: RowLook): MailboxItem => ({
  id,
  label: name,
  title: name,
  aside: owedAside(owedPaise),
  detail,
  muted,
  ...(pill && { status: <Pill tone={pill.tone}>{pill.label}</Pill> }),
});
