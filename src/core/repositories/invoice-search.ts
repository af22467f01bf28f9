import {
  type FoundPatientInvoice,
  LONG_DIGITS,
  type PatientInvoiceQuery,
  parsePatientInvoiceQuery,
  patientInvoiceAnswers,
} from '@orvane/application';
import { normaliseName, searchForm } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { containsPattern } from './sql.ts';
import { HAS_WHOLE_NAME, WholeNames, widenPatternOutsideAscii } from './whole-name.ts';

/**
 * LIKE patterns for the invoice search. Null matches nothing. The patterns also find a few wrong rows, which are filtered out
 * later.
 */
interface Patterns {
  ending: string | null;
  digits: string | null;
  name: string | null;
  phone: string | null;
  /** The other spellings of the typed name, as a JSON array. */
  called: string;
}

interface Candidate {
  id: string;
  place: number;
  placedAt: string;
  labBusinessDay: string;
  number: string;
  phone: string | null;
  /**
   * The patient's name as converted by `searchForm`, for example without double spaces. Null if this computer doesn't have the
   * patient.
   */
  searchName: string | null;
}

const SELECT = `
  SELECT i.id, i.rowid AS place, i.placed_at AS placedAt, i.lab_business_day AS labBusinessDay, i.number, p.phone,
    p.search_name AS searchName`;
const NEWEST_FIRST = 'ORDER BY i.placed_at DESC, i.rowid DESC';

// The index `patient_invoice_search` contains every invoice column used here, so SQLite doesn't have to read the invoices
// themselves.
const CANDIDATES = `
  ${SELECT} FROM patient_invoice i INDEXED BY patient_invoice_search LEFT JOIN patient p ON p.id = i.patient_id
  WHERE i.number LIKE :ending
    OR (:digits IS NOT NULL AND replace(i.number, '-', '') LIKE :digits)
    OR i.patient_id IN (
      SELECT id FROM patient WHERE search_name LIKE :name ESCAPE '\\' OR phone LIKE :phone
      UNION ALL SELECT id FROM patient WHERE ${HAS_WHOLE_NAME})
  ${NEWEST_FIRST}`;

// Invoice numbers are stored in capitals, so an exact comparison finds them without a search through all invoices.
const OF_NUMBER = `
  ${SELECT} FROM patient_invoice i LEFT JOIN patient p ON p.id = i.patient_id WHERE i.number = upper(?) ${NEWEST_FIRST}`;

const OF_NAMED = `
  ${SELECT} FROM patient_invoice i JOIN patient p ON p.id = i.patient_id
  WHERE i.patient_id IN (SELECT id FROM patient WHERE ${HAS_WHOLE_NAME}) ${NEWEST_FIRST} LIMIT :limit`;

const newestFirst = (a: Candidate, b: Candidate) =>
  a.placedAt === b.placedAt ? b.place - a.place : a.placedAt < b.placedAt ? 1 : -1;

/** Finds the invoices that match the text typed into a search box of the laboratory. Returns the newest first. */
export class InvoiceSearch {
  readonly #candidates;
  readonly #ofNumber;
  readonly #ofNamed;
  readonly #wholeNames: WholeNames;

  constructor(db: Database) {
    this.#candidates = db.prepare<[Patterns], Candidate>(CANDIDATES);
    this.#ofNumber = db.prepare<[string], Candidate>(OF_NUMBER);
    this.#ofNamed = db.prepare<[{ called: string; limit: number }], Candidate>(OF_NAMED);
    this.#wholeNames = new WholeNames(db);
  }

  find(typed: string, limit: number): FoundPatientInvoice[] {
    const query = parsePatientInvoiceQuery(typed);
    if (!query) return [];
    const others = query.kind === 'name' ? this.#wholeNames.otherSpellings(query.text) : [];
    const candidates =
      query.kind === 'patient-invoice-number'
        ? this.#ofNumber.iterate(query.number)
        : this.#candidates.iterate({ ...patternsOf(query), called: JSON.stringify(others) });
    const isMatch = answersTo(query, new Set(others));
    const kept = new Map<string, Candidate>();
    let hasMore = false;
    // Stops at the first match that can't be kept, so that a long history isn't read completely.
    for (const candidate of candidates) {
      if (!isMatch(candidate)) continue;
      // The list is full. But if the user typed a patient's whole name, that patient's older invoices are added.
      if (kept.size === limit && query.kind === 'name')
        for (const named of this.#ofNamed.all({ called: this.#wholeNames.heldAs(query.text), limit })) kept.set(named.id, named);
      hasMore = kept.size >= limit && !kept.has(candidate.id);
      if (hasMore) break;
      kept.set(candidate.id, candidate);
    }
    const hits = [...kept.values()].sort(newestFirst);
    return hits.map(({ id, labBusinessDay }, at) => ({
      patientInvoiceId: id,
      labBusinessDay,
      ...(hasMore && at === hits.length - 1 && { hasMore }),
    }));
  }
}

function answersTo(query: PatientInvoiceQuery, otherSpellings: ReadonlySet<string | null>): (candidate: Candidate) => boolean {
  if (query.kind !== 'name') return ({ number, phone }) => patientInvoiceAnswers(query, number, phone);
  const name = normaliseName(query.text);
  // The stored `searchName` has already been converted by `searchForm`, so only upper and lower case can still differ. Calling
  // `searchForm` again would be too slow, because this may run for every invoice.
  return ({ searchName }) => otherSpellings.has(searchName) || (searchName?.toLowerCase().includes(name) ?? false);
}

function patternsOf(query: Exclude<PatientInvoiceQuery, { kind: 'patient-invoice-number' }>): Omit<Patterns, 'called'> {
  const none = { ending: null, digits: null, name: null, phone: null };
  switch (query.kind) {
    case 'day-number':
      return { ...none, ending: `%${query.count}` };
    case 'name':
      return { ...none, name: widenPatternOutsideAscii(containsPattern(searchForm(query.text))) };
    case 'digits': {
      const { digits, phone } = query;
      const phoneDigits = phone.start ?? phone.digits;
      return {
        ...none,
        ending: `%${Number(digits)}`,
        digits: digits.length < LONG_DIGITS ? null : `%${digits}%`,
        phone: phoneDigits.length < LONG_DIGITS ? null : `%${[...phoneDigits].join('%')}%`,
      };
    }
  }
}
