import type { ListedPatient } from '@orvane/application';
import { isOnlyInsideWords, isPartOfName, nameWords, sexOfTitle, spellAsTyped } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useSearchWithHighlight } from '../reading/use-search-with-highlight.ts';
import { explainSeveralPatients } from './namesakes.ts';
import { useAmountOwedPerPatient } from './use-amount-owed-per-patient.ts';

/** The largest number of patients that the list shows. */
export const FOUND_LIMIT = 20;

/** A text with digits and no letters counts as a phone number, because names always contain letters. */
export const isPhone = (query: string) => /\d/.test(query) && !/\p{L}/u.test(query);

const hasSeveralWords = (query: string) => nameWords(query).length > 1 && !isPhone(query);

/**
 * Whether a found name has the searched words in another order or with other words between them, such as "Anu R Pillai" for "anu
 * pillai". Also true for Manoj if "Mrs Manoj" was typed, because this may be his wife.
 */
function hasWordsApart({ name, phone, sex }: ListedPatient, query: string): boolean {
  const isOtherSex = (sexOfTitle(query) ?? sex) !== sex;
  return hasSeveralWords(query) && !isPartOfName(query, [isOtherSex ? name : spellAsTyped(query)(name), phone]);
}

/** Whether a found name is only similar to the searched one, such as "Anu R Pillai" or "Manu Pillai" for "anu pillai". */
export const isSimilar = (patient: ListedPatient, query: string) =>
  hasWordsApart(patient, query) || isOnlyInsideWords(query, [patient.name]);

/**
 * Returns why the first Enter chooses nobody, if several of the found patients have the typed name or phone number. Otherwise
 * null.
 */
export function explainSeveralMatches(query: string, found: readonly ListedPatient[]): string | null {
  const [first] = found;
  return first && !isSimilar(first, query) ? explainSeveralPatients(query, first, found) : null;
}

/**
 * Returns the longest word of a query. Searching invoices by this word also finds similar names, such as "Anu R Pillai" for "anu
 * pillai". The whole query wouldn't find them.
 */
const longestWord = (query: string) =>
  nameWords(query).reduce((longest, word) => (word.length > longest.length ? word : longest));

type PatientSearchApi = Pick<Bridge, 'listPatients'> & Partial<Pick<Bridge, 'listPatientInvoices'>>;

export type PatientSearch = ReturnType<typeof usePatientSearch>;

/**
 * Finds patients by phone or name, and what they owe. Patients who only have a similar name come last. What they owe is loaded
 * again when `round` changes.
 */
export function usePatientSearch(api: PatientSearchApi, query: string, round = 0) {
  const matches = useSearchWithHighlight(
    query,
    query =>
      api.listPatients({ search: query, limit: FOUND_LIMIT, extra: 1, ...(hasSeveralWords(query) && { inAnyOrder: true }) }),
    {
      limit: FOUND_LIMIT,
      isMeant: (patient, query) => !isSimilar(patient, query),
      isSure: (_, query, found) => explainSeveralMatches(query, found) === null,
    },
  );
  const { rows } = matches;
  const owed = useAmountOwedPerPatient(api, rows && rows.length > 0 ? query : null, round);
  const owedBySimilar = useAmountOwedPerPatient(
    api,
    rows?.some(patient => hasWordsApart(patient, query)) ? longestWord(query) : null,
    round,
  );
  return {
    ...matches,
    /** The index of the first patient who only has a similar name, or -1. Undefined until the response has arrived. */
    firstSimilar: rows?.findIndex(patient => isSimilar(patient, query)),
    /** What the patient owes on earlier invoices, in paise. Null while this isn't known. */
    owedBy(patient: ListedPatient): number | null {
      const known = hasWordsApart(patient, query) ? owedBySimilar : owed;
      return known && (known.get(patient.id) ?? 0);
    },
  };
}
