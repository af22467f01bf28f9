// Filters the list of letterheads, chooses which one is open first, and names the documents that each letterhead is used for.
import type { LetterheadSummary, LetterheadUses, LetterheadUsesRequest } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';

export type Use = keyof LetterheadUses;

/** The kinds of documents that are printed on a letterhead, in the order in which the user sees them. */
export const USES: readonly Use[] = ['reports', 'invoices'];
export const USE_NAME: Readonly<Record<Use, string>> = { reports: 'Reports', invoices: 'A4 invoices' };
/** The name of each kind of document, as written in the middle of a sentence: "reports" and not "Reports". */
export const USE_LOW: Readonly<Record<Use, string>> = { reports: 'reports', invoices: 'A4 invoices' };

export const RECEIPTS_NOTE = 'Receipts on the 80 mm printer print the lab name and address only.';

const usesOf = (inUse: LetterheadUses): Use[] => USES.filter(use => inUse[use]);
/** Lists what a letterhead is printed on, such as "Reports, A4 invoices". */
export const namesOfUses = (inUse: LetterheadUses): string =>
  usesOf(inUse)
    .map(use => USE_NAME[use])
    .join(', ');
/** Lists the documents that are printed on a letterhead, for use within a sentence: "reports and A4 invoices". */
export const usesInWords = (inUse: LetterheadUses): string =>
  usesOf(inUse)
    .map(use => USE_LOW[use])
    .join(' and ');
export const isInUse = ({ inUse }: Pick<LetterheadSummary, 'inUse'>): boolean => usesOf(inUse).length > 0;

export type FilterId = 'all' | 'inuse' | 'drafts' | 'hidden';

const FILTERS: readonly { id: FilterId; label: string; shows: (letterhead: LetterheadSummary) => boolean }[] = [
  { id: 'all', label: 'All', shows: ({ hidden }) => !hidden },
  { id: 'inuse', label: 'In use', shows: letterhead => !letterhead.hidden && isInUse(letterhead) },
  { id: 'drafts', label: 'Drafts', shows: ({ hidden, hasDraft }) => !hidden && hasDraft },
  { id: 'hidden', label: 'Hidden', shows: ({ hidden }) => hidden },
];

/** The filter buttons, each with the number of letterheads that it shows. The search doesn't change the numbers. */
export const filterPills = (all: readonly LetterheadSummary[]) =>
  FILTERS.map(({ id, label, shows }) => ({ id, label, count: all.filter(shows).length }));

export function shownLetterheads(all: readonly LetterheadSummary[], filter: FilterId, words: string): LetterheadSummary[] {
  const shows = FILTERS.find(({ id }) => id === filter)?.shows ?? (() => true);
  return all.filter(letterhead => shows(letterhead) && isPartOfName(words, [letterhead.name]));
}

/** The first letterhead in the result is the one to open. Letterheads for reports come first, then those for invoices. */
export const sortForOpening = (shown: readonly LetterheadSummary[]): LetterheadSummary[] =>
  shown.toSorted(
    (a, b) => Number(b.inUse.reports) - Number(a.inUse.reports) || Number(b.inUse.invoices) - Number(a.inUse.invoices),
  );

export function emptyWords(all: readonly LetterheadSummary[], filter: FilterId, words: string): string {
  if (all.length === 0) return 'No letterheads here yet.';
  return filter === 'hidden' && words.trim() === '' ? 'Nothing hidden.' : 'No letterhead matches.';
}

export function rowDetail({ inUse, currentVersion }: LetterheadSummary): string {
  const where = isInUse({ inUse }) ? `In use · ${namesOfUses(inUse)}` : 'Not in use';
  return `${where} · ${currentVersion === null ? 'not used yet' : `v${currentVersion}`}`;
}

/** The message after the draft of a letterhead has become its current version. */
export function draftPutInUseMessage({ inUse, currentVersion }: Pick<LetterheadSummary, 'inUse' | 'currentVersion'>): string {
  if (!isInUse({ inUse })) {
    return `Saved as v${currentVersion}. Not printing on reports or A4 invoices yet: tick one under Prints on.`;
  }
  return `New ${usesInWords(inUse)}, and reprints, use v${currentVersion} from now on.`;
}

/**
 * Builds the request that sets the letterheads for the two uses, reports and invoices. If `switched` returns true for a use, that
 * use gets the letterhead `id`. Otherwise, it keeps its letterhead, or gets `id` if it has none yet.
 */
export function createSetLetterheadUsesRequest(
  all: readonly LetterheadSummary[],
  id: string,
  switched: (use: Use) => boolean,
): LetterheadUsesRequest {
  const holder = (use: Use) => (switched(use) ? id : (all.find(({ inUse }) => inUse[use])?.id ?? id));
  return { reports: holder('reports'), invoices: holder('invoices') };
}

export function switchedOnLetterheadMessage(
  all: readonly LetterheadSummary[],
  { id, name, hasDraft }: LetterheadSummary,
  use: Use,
): string {
  const owner = all.find(({ inUse }) => inUse[use]);
  const which = hasDraft ? ' (its last saved version, not the draft)' : '';
  const stops = owner && owner.id !== id ? ` ${owner.name} stops for ${USE_LOW[use]}.` : '';
  return `${USE_NAME[use]} now print with ${name}${which}.${stops}`;
}

export const NAME_MAX = 60;

/** Shortens the new name to `NAME_MAX`, but doesn't split surrogate pairs, because the server would refuse the name. */
export function nameOfCopy(name: string): string {
  let copy = '';
  for (const character of `Copy of ${name}`) {
    if (copy.length + character.length > NAME_MAX) break;
    copy += character;
  }
  return copy;
}
