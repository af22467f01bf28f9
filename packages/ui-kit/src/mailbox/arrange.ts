import type { ReactNode } from 'react';

/** One row of a list beside a detail pane. */
export type MailboxItem = {
  /** Unique among the rows. */
  id: string;
  /** The row's full name in words: its accessible name and its tooltip. */
  label: string;
  title: ReactNode;
  /** At the end of the first line: an amount, a count or a word. */
  aside?: ReactNode;
  detail?: ReactNode;
  /** At the end of the second line; a pill is drawn here as coloured words. */
  status?: ReactNode;
  /** The group that the row belongs to. */
  heading?: string | undefined;
  /** A record that is out of use. */
  muted?: boolean;
  actions?: readonly MailboxAction[];
  /** Once it is gone nothing is left to look at: its room stays empty. */
  leavesBlank?: boolean;
};

export type MailboxAction = { label: string; icon?: ReactNode; danger?: boolean; onSelect: () => void };

export type MailboxGroup = { heading: string | undefined; items: MailboxItem[] };

/** Gathers the rows of one heading at the place of the first of them; rows without a heading keep their places. */
export function arrange(items: readonly MailboxItem[]): MailboxGroup[] {
  const groups: MailboxGroup[] = [];
  const byHeading = new Map<string, MailboxGroup>();
  for (const item of items) {
    const { heading } = item;
    const known = heading === undefined ? undefined : byHeading.get(heading);
    if (known) {
      known.items.push(item);
      continue;
    }
    const group = { heading, items: [item] };
    groups.push(group);
    if (heading !== undefined) byHeading.set(heading, group);
  }
  return groups;
}
