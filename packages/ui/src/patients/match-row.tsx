import type { ListedPatient } from '@orvane/application';
import { classes, Pill } from '@orvane/ui-kit';
import { KeyCap } from '../keys/key-cap.tsx';
import { useScrollIntoViewWhen } from '../keys/use-scroll-into-view-when.ts';
import { joinWithDots } from '../words/join-with-dots.ts';
import { formatRupees } from '../words/money-text.ts';
import { formatDay } from '../words/time-text.ts';
import { ageAndSex, sexLabel, shortAge } from './patient-text.ts';

type MatchRowProps = {
  patient: ListedPatient;
  /** What the patient owes on earlier invoices, in paise. Null while this isn't known. */
  owedPaise: number | null;
  highlighted: boolean;
  chosenByEnter: boolean;
  onPick: () => void;
};

/** The accessible name of a patient's row in the search results. */
export function patientMatchLabel(patient: ListedPatient, owedPaise: number | null): string {
  return joinWithDots(patient.name, ageAndSex(patient), owedPaise ? `owes ${formatRupees(owedPaise)}` : null);
}

/** A patient in the search results for a typed phone number or name. */
export function MatchRow({ patient, owedPaise, highlighted, chosenByEnter, onPick }: MatchRowProps) {
  const row = useScrollIntoViewWhen<HTMLButtonElement>(highlighted);
  const { name, sex, age, phone } = patient;
  const owes = owedPaise ? formatRupees(owedPaise) : null;
  return (
    <li>
      <button
        ref={row}
        type="button"
        // The focus stays in the search box, so that the user can go on typing.
        tabIndex={-1}
        onMouseDown={event => event.preventDefault()}
        aria-current={highlighted || undefined}
        aria-label={patientMatchLabel(patient, owedPaise)}
        onClick={onPick}
        className={classes(
          'flex w-full items-center gap-2 border-l-3 px-3 py-1.5 text-start',
          highlighted ? 'border-accent bg-accent-tint' : 'border-transparent hover:bg-hover',
        )}
      >
        <span className="min-w-0 flex-1 wrap-anywhere">
          <span className="font-bold">{name}</span>{' '}
          <span className="text-small whitespace-nowrap text-muted">
            {shortAge(age)} · {sexLabel(sex)}
          </span>
          <span className="block text-small text-muted">
            {visitText(patient)}
            {phone && (
              <>
                {' · '}
                <span className="inline-block">{phone}</span>
              </>
            )}
          </span>
        </span>
        {owes && <Pill tone="soon">Owes {owes}</Pill>}
        {chosenByEnter && <KeyCap>Enter</KeyCap>}
      </button>
    </li>
  );
}

function visitText({ lastVisitDay, mayHaveNewerVisits }: ListedPatient): string {
  if (lastVisitDay) return `${mayHaveNewerVisits ? 'Visit' : 'Last visit'} ${formatDay(lastVisitDay)}`;
  return mayHaveNewerVisits ? 'No visit on this computer' : 'First visit';
}
