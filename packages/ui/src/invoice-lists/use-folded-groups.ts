import type { WorkInvoiceLine } from '@orvane/application';
import type { MailboxItem } from '@orvane/ui-kit';
import { useCallback, useState } from 'react';
import { type BoardStatus, boardStatus, STATUS_LABELS } from './board-status.ts';

/** Remembers which groups of a list are folded. Each group is identified by its heading. */
export function useFoldedGroups(folded: readonly BoardStatus[]) {
  const [headings, setHeadings] = useState<readonly string[]>(() => folded.map(band => STATUS_LABELS[band]));
  const toggle = useCallback(
    (heading: string) =>
      setHeadings(folded => (folded.includes(heading) ? folded.filter(one => one !== heading) : [...folded, heading])),
    [],
  );
  const unfoldFor = useCallback((line: WorkInvoiceLine) => {
    const band = boardStatus(line);
    if (band) setHeadings(folded => folded.filter(one => one !== STATUS_LABELS[band]));
  }, []);
  return { folded: headings, toggle, unfoldFor };
}

export const findFirstUnfoldedRow = (items: readonly MailboxItem[], folded: readonly string[]): MailboxItem | undefined =>
  items.find(({ heading }) => heading === undefined || !folded.includes(heading));
