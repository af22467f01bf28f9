// These texts say that a search has found more than the list shows. Otherwise, users would take the list for complete, and
// register a patient again, for example.
import { haveSameName } from '@orvane/domain';

export const NOT_ALL_MATCHES = 'These are not all matches. Type more to find others.';

/** For patients. Many have the same name, so typing it completely may not be enough. */
export const notAllPatientsText = (typed: string, found: readonly { name: string }[]): string =>
  `These are not all matches. Type the phone number ${found.some(({ name }) => haveSameName(typed, name)) ? '' : 'or whole name '}to find others.`;

/** For lists of invoices, which contain the newest. */
export const notAllInvoicesText = (isSearching: boolean): string =>
  isSearching ? 'Not all matches. Type more to find older ones.' : 'Not all invoices. Search to find older ones.';
