import type { ReactNode } from 'react';

/** One row of a list beside a detail pane. */
export type MailboxItem = {
  /** Unique among the rows. */
  id: string;
  /** The row's full name as plain text, for screen readers and the tooltip. */
  label: string;
  title: ReactNode;
  /** Shown at the end of the first line: an amount, a count or a word. */
  aside?: ReactNode;
  detail?: ReactNode;
  /**
   * Shown at the end of the row's second line. If this is a `Pill` component, it appears as coloured text without a background.
   */
  status?: ReactNode;
  /** The heading of the group that the row belongs to. */
  heading?: string | undefined;
  /** Whether the record is no longer in use. Its title is then grey. */
  muted?: boolean;
  /** Whether the row stands for a new record that isn't saved yet. It stays in the list during a search, but isn't a result. */
  isUnsaved?: boolean;
  actions?: readonly MailboxAction[];
  /**
   * Returns what happened to the record, such as "Saved". Once the row's work is done, the dimmed row shows this text and has no
   * actions.
   */
  doneText?: () => string;
};

export type MailboxAction = { label: string; icon?: ReactNode; danger?: boolean; onSelect: () => void };

export type MailboxGroup = { heading: string | undefined; items: MailboxItem[] };

/** Groups the rows by heading. Each group appears at the place of its first row. Rows without a heading keep their places. */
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
