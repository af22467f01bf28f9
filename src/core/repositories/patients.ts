import type { PatientListQuery, PatientStore, PatientWithLastVisit } from '@orvane/application';
import { nameWords, type PatientState, removeTitles, searchForm, sortExactNamesFirst, spellAsTyped } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { type DigitPatterns, digitPatterns, IS_PHONE, PHONE_HAS_DIGITS } from './phone-search.ts';
import { columns, containsPattern, escapeLikeWildcards, listEveryField, upsertInto } from './sql.ts';
import { mayHaveUnknownVisits } from './unknown-visits.ts';
import { HAS_WHOLE_NAME, WholeNames } from './whole-name.ts';

export type PatientRow = Omit<PatientState, 'birth'> & {
  birthYear: number;
  birthMonth: number | null;
  birthDay: number | null;
};

const FIELDS = listEveryField<PatientRow>()([
  'id',
  'labId',
  'version',
  'name',
  'sex',
  'birthYear',
  'birthMonth',
  'birthDay',
  'phone',
  'address',
]);

export const patientColumns = columns(FIELDS, 'patient');

export const patientOf = ({ birthYear: year, birthMonth: month, birthDay: day, ...patient }: PatientRow): PatientState => ({
  ...patient,
  birth: { year, month, day },
});

/** SQL condition: whether the invoice `i` was never cancelled. */
export const NEVER_CANCELLED = `NOT EXISTS (
  SELECT 1 FROM patient_invoice_event e WHERE e.type = 'PatientInvoiceCancelled' AND e.patient_invoice_id = i.id)`;

const LAST_VISIT_DAY = `(
    SELECT i.lab_business_day FROM patient_invoice i
    WHERE i.patient_id = patient.id AND ${NEVER_CANCELLED}
    ORDER BY i.lab_business_day DESC LIMIT 1)`;

const LAST_REMOVED_DAY = '(SELECT v.last_day FROM patient_removed_visits v WHERE v.patient_id = patient.id)';

const LISTED = `
  SELECT ${patientColumns}, nullif(max(ifnull(${LAST_VISIT_DAY}, ''), ifnull(${LAST_REMOVED_DAY}, '')), '') AS lastVisitDay
  FROM patient`;

/**
 * After one typed letter, nearly every name matches, and sorting all patients by their last visit would be slow. So only the
 * 10,000 most recently added patients are sorted. Patients whose whole name was typed are always included.
 */
const COMPARED = 10_000;

/**
 * If a search for several words in any order finds more patients than this, only the most recently added ones can appear in the
 * result. Short words match most names, and sorting all these patients by their last visit would be slow.
 */
const COMPARED_IN_ANY_ORDER = 500;

type ListedRow = PatientRow & Pick<PatientWithLastVisit, 'lastVisitDay'>;

/**
 * SQL condition: false if the name contains the typed text only inside words. A word follows a space or a full stop. A patient whose
 * name doesn't contain the text was found by the phone number.
 */
const HAS_WORD_OR_PHONE = `(search_name NOT LIKE :name ESCAPE '\\'
  OR ' ' || replace(search_name, '.', ' ') LIKE :wordStart ESCAPE '\\')`;

type Limits = { limit: number; extra: number };
type Search = DigitPatterns & Limits & { called: string; name: string; wordStart: string; phone: string };

/**
 * Returns the SQL that lists patients. `places` is a query for their row ids, the best match first. The best `:limit` patients come
 * first, then the others. Both groups are in the order in which they were stored.
 */
const listBestMatches = (places: string) => `${LISTED}
  JOIN (SELECT place, row_number() OVER () AS rank FROM (${places} LIMIT :limit + :extra)) ON place = patient.rowid
  ORDER BY rank > :limit, patient.rowid`;

export class SqlitePatients implements PatientStore {
  readonly #db: Database;
  readonly #find;
  readonly #save;
  readonly #visitsNewestFirst;
  readonly #seenLast;
  readonly #matching;
  readonly #havingWords;
  readonly #named;
  readonly #wholeNames: WholeNames;

  constructor(db: Database) {
    this.#db = db;
    this.#find = db.prepare<[string], PatientRow>(`SELECT ${patientColumns} FROM patient WHERE id = ?`);
    this.#save = db.prepare<[PatientRow & { searchName: string }]>(upsertInto('patient', 'id', [...FIELDS, 'searchName']));
    this.#visitsNewestFirst = db
      .prepare<[], number>(`
        SELECT p.rowid FROM patient_invoice i CROSS JOIN patient p ON p.id = i.patient_id
        WHERE ${NEVER_CANCELLED} ORDER BY i.placed_at DESC`)
      .pluck();
    this.#seenLast = db.prepare<[{ seen: string; others: number }], ListedRow>(`${LISTED}
      WHERE patient.rowid IN (
        SELECT value FROM json_each(:seen)
        UNION ALL
        SELECT * FROM (
          SELECT rowid FROM patient WHERE rowid NOT IN (SELECT value FROM json_each(:seen)) ORDER BY rowid LIMIT :others))
      ORDER BY patient.rowid`);
    // Searches in a small index with only names, phones and ids, because that is faster than reading the whole table.
    this.#matching = db.prepare<[Search], ListedRow>(`
      WITH named AS (SELECT rowid AS place, id, phone, search_name FROM patient INDEXED BY patient_search WHERE ${HAS_WHOLE_NAME})
      ${listBestMatches(`
        SELECT place FROM (
          SELECT * FROM named
          UNION
          SELECT * FROM (
            SELECT rowid, id, phone, search_name FROM patient INDEXED BY patient_search
            WHERE search_name LIKE :name ESCAPE '\\' OR phone LIKE :phone ESCAPE '\\' OR ${PHONE_HAS_DIGITS}
            ORDER BY rowid DESC LIMIT ${COMPARED})) patient
        ORDER BY (place IN (SELECT place FROM named) OR ${IS_PHONE}) IS TRUE DESC, ${HAS_WORD_OR_PHONE} IS TRUE DESC,
          ${LAST_VISIT_DAY} DESC, place DESC`)}`);
    this.#havingWords = db.prepare<[Limits & { longest: string; others: string }], ListedRow>(
      listBestMatches(`
        SELECT place FROM (
          SELECT rowid AS place, id FROM patient INDEXED BY patient_search
          WHERE search_name LIKE :longest ESCAPE '\\'
            AND NOT EXISTS (SELECT 1 FROM json_each(:others) WHERE search_name NOT LIKE value ESCAPE '\\')
          ORDER BY rowid DESC LIMIT ${COMPARED_IN_ANY_ORDER}) patient
        ORDER BY ${LAST_VISIT_DAY} DESC, place DESC`),
    );
    this.#named = db.prepare<[Limits & { called: string }], ListedRow>(
      listBestMatches(`
        SELECT place FROM (
          SELECT rowid AS place, id FROM patient INDEXED BY patient_search WHERE ${HAS_WHOLE_NAME}) patient
        ORDER BY ${LAST_VISIT_DAY} DESC, place DESC`),
    );
    this.#wholeNames = new WholeNames(db);
  }

  findById(id: string): PatientState | null {
    const row = this.#find.get(id);
    return row ? patientOf(row) : null;
  }

  save({ birth, ...patient }: PatientState): void {
    this.#save.run({
      ...patient,
      birthYear: birth.year,
      birthMonth: birth.month,
      birthDay: birth.day,
      searchName: searchForm(patient.name),
    });
  }

  list({ search, limit, inAnyOrder = false, extra = 0 }: PatientListQuery): PatientWithLastVisit[] {
    const typed = search?.trim();
    const limits = { limit, extra };
    const rows = typed ? this.#listMatching(typed, limits) : this.#listSeenLast(limit);
    if (typed && inAnyOrder && rows.length < limit + extra) rows.push(...this.#listHavingWords(typed, limits, rows));
    return rows.map(({ lastVisitDay, ...row }) => ({
      ...patientOf(row),
      lastVisitDay,
      mayHaveNewerVisits: mayHaveUnknownVisits(this.#db, row.id, lastVisitDay),
    }));
  }

  #listMatching(typed: string, limits: Limits): ListedRow[] {
    const rows = this.#matching.all({
      called: this.#wholeNames.heldAs(typed),
      name: containsPattern(searchForm(typed)),
      wordStart: `% ${escapeLikeWildcards(searchForm(typed).replaceAll('.', ' '))}%`,
      phone: containsPattern(typed),
      ...digitPatterns(typed),
      ...limits,
    });
    const room = limits.limit + limits.extra - rows.length;
    const others = room > 0 ? this.#wholeNames.otherSpellings(typed) : [];
    if (others.length > 0) rows.push(...this.#named.all({ called: JSON.stringify(others), limit: room, extra: 0 }));
    const spell = spellAsTyped(typed);
    const listed = sortExactNamesFirst(rows.slice(0, limits.limit), typed, ({ name, phone }) => [spell(name), phone]);
    return [...listed, ...rows.slice(limits.limit)];
  }

  /**
   * Finds patients who aren't in `found` yet, and whose names contain all typed words in any order. `found` and the result
   * together have at most `limit` patients, and the extra ones.
   */
  #listHavingWords(typed: string, limits: Limits, found: readonly ListedRow[]): ListedRow[] {
    // The longest word is compared first, because it usually matches the fewest names.
    const words = [...new Set(nameWords(removeTitles(typed)))].sort((a, b) => b.length - a.length);
    const [longest = '', ...others] = words.map(containsPattern);
    // A single word has already been searched for, unless a title was typed before it.
    if (others.length === 0 && removeTitles(typed) === typed) return [];
    const known = new Set(found.map(({ id }) => id));
    return this.#havingWords
      .all({ longest, others: JSON.stringify(others), ...limits })
      .filter(({ id }) => !known.has(id))
      .slice(0, limits.limit + limits.extra - found.length);
  }

  /**
   * The patients with the newest visits. If there are fewer than `limit`, other patients follow in the order they were stored.
   */
  #listSeenLast(limit: number): ListedRow[] {
    const seen = new Set<number>();
    for (const place of this.#visitsNewestFirst.iterate()) {
      seen.add(place);
      if (seen.size >= limit) break;
    }
    return this.#seenLast.all({ seen: JSON.stringify([...seen]), others: limit - seen.size });
  }
}
