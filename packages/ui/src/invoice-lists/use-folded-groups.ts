import type { WorkInvoiceLine } from '@orvane/application';
import type { MailboxItem } from '@orvane/ui-kit';
import { useCallback, useState } from 'react';
import { type BoardStatus, boardStatus, STATUS_LABELS } from './board-status.ts';

/**
 * Remembers which groups of a list are folded. Each group is identified by its heading. `groupOf` returns the group that lists an
 * invoice.
 */
export function useFoldedGroups(folded: readonly BoardStatus[], groupOf = boardStatus) {
  const [headings, setHeadings] = useState<readonly string[]>(() => folded.map(band => STATUS_LABELS[band]));
  const toggle = useCallback(
    (heading: string) =>
      setHeadings(folded => (folded.includes(heading) ? folded.filter(one => one !== heading) : [...folded, heading])),
    [],
  );
  const unfoldFor = useCallback(
    (line: WorkInvoiceLine) => {
      const band = groupOf(line);
      if (band) setHeadings(folded => folded.filter(one => one !== STATUS_LABELS[band]));
    },
    [groupOf],
  );
  return { folded: headings, toggle, unfoldFor };
}

export const findFirstUnfoldedRow = (items: readonly MailboxItem[], folded: readonly string[]): MailboxItem | undefined =>
  items.find(({ heading }) => heading === undefined || !folded.includes(heading));
