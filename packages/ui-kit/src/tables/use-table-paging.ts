import { useState } from 'react';

type PageInput = {
  /** When `resetKey`, `sortId` or `grouped` changes, the table returns to its first page. */
  resetKey: unknown;
  sortId: string;
  grouped: boolean;
  selectedKey: string | null;
  /** The index of the selected row among the rows of expanded groups, or −1. */
  selectedAt: number;
  /** 0 shows all rows on one page. */
  pageSize: number;
  total: number;
};

type Remembered = Pick<PageInput, 'resetKey' | 'sortId' | 'grouped' | 'selectedKey'> & { page: number };

/**
 * Decides which page of a table is shown: the page that the user chose, or the page that contains a newly selected row. Pages are
 * counted from 0.
 */
export function useTablePaging(input: PageInput) {
  const { resetKey, sortId, grouped, selectedKey, selectedAt, pageSize, total } = input;
  const afresh: Remembered = { page: 0, resetKey, sortId, grouped, selectedKey: null };
  const [remembered, remember] = useState(afresh);
  const matches = Object.is(remembered.resetKey, resetKey) && remembered.sortId === sortId && remembered.grouped === grouped;
  if (!matches) remember(afresh);
  const { page: chosen, selectedKey: chosenWith } = matches ? remembered : afresh;

  const size = pageSize > 0 ? pageSize : Number.MAX_SAFE_INTEGER;
  const lastPage = Math.max(0, Math.ceil(total / size) - 1);
  const followsSelection = selectedAt >= 0 && selectedKey !== chosenWith;
  const page = followsSelection ? Math.floor(selectedAt / size) : chosen;
  return {
    size,
    lastPage,
    // If the list gets too short, for example during a reload, its last page is shown. The chosen page is shown again once the
    // list is long enough.
    page: Math.min(page, lastPage),
    goTo: (next: number) => remember({ page: next, resetKey, sortId, grouped, selectedKey }),
  };
}
