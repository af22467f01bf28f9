// Clients and vendors as their lists lay them out: each with what stands open between it and the lab.
import { isPartOf, sum } from '@orvane/domain';
import { type MailboxItem, Pill, type PillTone } from '@orvane/ui-kit';
import { owedAside } from './owed-text.ts';

type Account = { id: string; name: string; owedPaise: number };

/** Those that the words name, by name or else the most owed first. */
export function foundAccounts<Row extends Account>(rows: readonly Row[], words: string, order: string): Row[] {
  const byName = (a: Row, b: Row) => a.name.localeCompare(b.name);
  return rows
    .filter(({ name }) => isPartOf(words, [name]))
    .sort(order === 'name' ? byName : (a, b) => b.owedPaise - a.owedPaise || byName(a, b));
}

/** An advance on one account pays nothing of what is owed on another. */
export const totalOwed = (rows: readonly Account[]): number => sum(rows, ({ owedPaise }) => Math.max(owedPaise, 0));

/** The word that a row's pill says. */
export type Standing = { tone: PillTone; label: string };

type RowLook = { detail: string; muted: boolean; standing: Standing | null };

export const accountRow = ({ id, name, owedPaise }: Account, { detail, muted, standing }: RowLook): MailboxItem => ({
  id,
  label: name,
  title: name,
  aside: owedAside(owedPaise),
  detail,
  muted,
  ...(standing && { status: <Pill tone={standing.tone}>{standing.label}</Pill> }),
});
