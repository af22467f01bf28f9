import { LONG_DIGITS, type PatientInvoiceQuery, parsePatientInvoiceQuery, patientInvoiceAnswers } from '@orvane/application';
import { phoneDigits, searchForm } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { containing } from './sql.ts';

/** What to look for in the texts as they are stored; null looks for nothing. Finds every answer, and a few that are none. */
interface Patterns {
  ending: string | null;
  digits: string | null;
  name: string | null;
  phone: string | null;
}

interface Candidate {
  id: string;
  labBusinessDay: string;
  number: string;
  phone: string | null;
  /** Null when the patient is not held. */
  searchName: string | null;
}

const SELECT = 'SELECT i.id, i.lab_business_day AS labBusinessDay, i.number, p.phone, p.search_name AS searchName';
const NEWEST_FIRST = 'ORDER BY i.placed_at DESC, i.rowid DESC';

// The index named here holds all that is asked of an invoice, so that only candidates are read themselves.
const CANDIDATES = `
  ${SELECT} FROM patient_invoice i INDEXED BY patient_invoice_search LEFT JOIN patient p ON p.id = i.patient_id
  WHERE i.number LIKE :ending
    OR (:digits IS NOT NULL AND replace(i.number, '-', '') LIKE :digits)
    OR i.patient_id IN (SELECT id FROM patient WHERE search_name LIKE :name ESCAPE '\\' OR phone LIKE :phone)
  ${NEWEST_FIRST}`;

// Invoice codes are capitals, so a number needs no search through all of them.
const OF_NUMBER = `
  ${SELECT} FROM patient_invoice i LEFT JOIN patient p ON p.id = i.patient_id WHERE i.number = upper(?) ${NEWEST_FIRST}`;

/** Finds invoices by what a person types at the bench, newest first. */
export class InvoiceSearch {
  readonly #candidates;
  readonly #ofNumber;

  constructor(db: Database) {
    this.#candidates = db.prepare<[Patterns], Candidate>(CANDIDATES);
    this.#ofNumber = db.prepare<[string], Candidate>(OF_NUMBER);
  }

  find(typed: string, limit: number): { patientInvoiceId: string; labBusinessDay: string }[] {
    const query = parsePatientInvoiceQuery(phoneDigits(typed) ?? typed);
    if (!query) return [];
    const answers = answersTo(query);
    const found: { patientInvoiceId: string; labBusinessDay: string }[] = [];
    const candidates =
      query.kind === 'patient-invoice-number'
        ? this.#ofNumber.iterate(query.number)
        : this.#candidates.iterate(patternsOf(query));
    for (const candidate of candidates) {
      if (!answers(candidate)) continue;
      found.push({ patientInvoiceId: candidate.id, labBusinessDay: candidate.labBusinessDay });
      if (found.length >= limit) break;
    }
    return found;
  }
}

function answersTo(query: PatientInvoiceQuery): (candidate: Candidate) => boolean {
  if (query.kind !== 'name') return ({ number, phone }) => patientInvoiceAnswers(query, number, phone);
  const name = searchForm(query.text).toLowerCase();
  return ({ searchName }) => searchName?.toLowerCase().includes(name) ?? false;
}

function patternsOf(query: Exclude<PatientInvoiceQuery, { kind: 'patient-invoice-number' }>): Patterns {
  const none = { ending: null, digits: null, name: null, phone: null };
  switch (query.kind) {
    case 'day-number':
      return { ...none, ending: `%${query.count}` };
    case 'name':
      return { ...none, name: anyCase(searchForm(query.text)) };
    case 'digits': {
      const ending = `%${Number(query.digits)}`;
      if (query.digits.length < LONG_DIGITS) return { ...none, ending };
      return { ...none, ending, digits: `%${query.digits}%`, phone: `%${[...query.digits].join('%')}%` };
    }
  }
}

/** LIKE folds the case of A to Z alone, so any other letter that has a case may stand for anything. */
const anyCase = (name: string) =>
  containing(name).replace(/[^\0-\x7F]/gu, letter => (letter.toLowerCase() === letter.toUpperCase() ? letter : '%'));
