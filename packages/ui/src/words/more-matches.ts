// These texts say that a search has found more than the list shows. Otherwise, users would take the list for complete, and register a
// patient again, for example.

export const OTHERS_LEFT_OUT = 'Other matches are left out. Type more to find them.';

/** For patients, because many share a name. */
export const OTHER_PATIENTS_LEFT_OUT = 'Other matches are left out. Type the whole name or the phone number to find them.';

/** For invoices. Their lists contain the newest. */
export const olderLeftOut = (isSearching: boolean): string =>
  isSearching ? 'Older matches are left out. Type more to find them.' : 'Older invoices are left out. Search to find them.';
