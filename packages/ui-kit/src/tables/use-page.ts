import { useState } from 'react';

type PageInput = {
  /** A change of any of these goes back to the first page. */
  resetKey: unknown;
  sortId: string;
  grouped: boolean;
  selectedKey: string | null;
  /** Where the selected row stands among the rows of open groups, or −1. */
  selectedAt: number;
  /** 0 puts all rows on one page. */
  pageSize: number;
  total: number;
};

type Remembered = Pick<PageInput, 'resetKey' | 'sortId' | 'grouped' | 'selectedKey'> & { page: number };

/** Which page shows, from 0: the one that holds a newly selected row, or else the one that the person went to. */
export function usePage(input: PageInput) {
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
    // Held back for drawing only: after a short reload the person is where they were.
    page: Math.min(page, lastPage),
    goTo: (next: number) => remember({ page: next, resetKey, sortId, grouped, selectedKey }),
  };
}
