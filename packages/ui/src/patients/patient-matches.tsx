/*
 * Draws the found patients below the search box and words the heading above them. It keeps no
 * state: the search arrives whole as `matches`, and choices leave through the callbacks. The
 * heading is a function of its own because the picker also uses it for the screen reader and for
 * its notice when the list is hidden.
 */
import type { ListedPatient } from '@orvane/application';
import { Button } from '@orvane/ui-kit';
import { Fragment } from 'react';
import { count } from '../words/count.ts';
import { notAllPatientsText } from '../words/more-matches.ts';
import { MatchRow } from './match-row.tsx';
import { explainSeveralMatches, FOUND_LIMIT, isPhone, isSimilar, type PatientSearch } from './use-patient-search.ts';

type PatientMatchesProps = {
  /** The text in the search box. */
  query: string;
  matches: PatientSearch;
  /**
   * Without it the button is left out, and the heading doesn't mention adding a patient.
   */
  canRegister: boolean;
  onPick: (patient: ListedPatient) => void;
  onRegister: () => void;
};

/** The list of found patients below the search box, with a button to register a new one. */
export function PatientMatches({ query, matches, canRegister, onPick, onRegister }: PatientMatchesProps) {
  // The heading and the rows both come from `shown`, so they fit each other even if `query` is
  // already newer.
  const { shown, highlighted, chosenByEnter, isMoved, firstSimilar, owedBy } = matches;
  // This also hides the button for a new patient.
  if (!shown) return null;
  return (
    <div
      role="group"
      aria-label="Patient matches"
      className="absolute inset-x-0 top-full z-10 mt-1 flex max-h-[60vh] flex-col rounded-field border border-edge bg-paper shadow-over"
    >
      <p className="border-b px-3 py-1.5 text-small wrap-anywhere text-muted">
        {headingText(shown.query, shown.rows, canRegister, isMoved)}
      </p>
      {shown.rows.length > 0 && (
        <ul aria-label="Matching patients" className="min-h-0 overflow-y-auto">
          {shown.rows.map((patient, index) => (
            <Fragment key={patient.id}>
              {index > 0 && index === firstSimilar && (
                <li className="border-y px-3 py-1.5 text-small text-muted">Similar names</li>
              )}
              <MatchRow
                patient={patient}
                owedPaise={owedBy(patient)}
                highlighted={index === highlighted}
                chosenByEnter={index === chosenByEnter}
                onPick={() => onPick(patient)}
              />
            </Fragment>
          ))}
        </ul>
      )}
      {shown.hasMore && (
        <p className="border-t px-3 py-1.5 text-small text-muted">{notAllPatientsText(shown.query, shown.rows)}</p>
      )}
      {canRegister && (
        <Button
          variant="text"
          size="sm"
          tabIndex={-1}
          onMouseDown={event => event.preventDefault()}
          onClick={onRegister}
          className="justify-start! rounded-none! border-t-line! px-3! py-1.5!"
        >
          + Someone new{isPhone(query) && ' with this phone'}
        </Button>
      )}
    </div>
  );
}

/**
 * The heading of the search results, such as "1 person uses this phone · ↑ ↓ to move, Enter to pick". `isMoved` says whether the
 * user has pressed ↑ or ↓. Enter then chooses the highlighted patient.
 */
export function headingText(query: string, rows: readonly ListedPatient[], canRegister: boolean, isMoved = false): string {
  // Counts exact matches only. For “anu pillai”, the rows Anu Pillai and Anu R Pillai give 1.
  const found = rows.filter(patient => !isSimilar(patient, query)).length;
  // Rows without an exact match are all similar names. This case must be told apart from an empty
  // list first, because there Enter adds a patient at the first press.
  if (found === 0 && rows.length > 0) {
    return `No patient matches “${query}” exactly. ↓ to pick a similar name${canRegister ? ', Enter twice to add a new patient' : ''}.`;
  }
  if (found === 0) return `No patient matches “${query}”.${canRegister ? ' Press Enter to add them as a new patient.' : ''}`;
  const several = explainSeveralMatches(query, rows);
  // Once the user has moved the mark, Enter picks at once, so this advice would be wrong. The
  // reason then starts the last line instead.
  if (several && !isMoved) return `${several}. Press ↑ or ↓ to choose one, or Enter twice for the marked one.`;
  // At the limit the count is only a lower bound: 20 rows read “20 or more patients match”.
  const orMore = found < FOUND_LIMIT ? '' : 'or more ';
  const who = isPhone(query)
    ? `${count(found, 'person uses', `${orMore}people use`)} this phone`
    : `${count(found, 'patient matches', `${orMore}patients match`)} “${query}”`;
  return `${several ?? who} · ↑ ↓ to move, Enter to pick`;
}
