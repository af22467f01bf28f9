/*
 * Draws the patient's part of a row as one button, with the day number and name, the priority and,
 * for another day, the date. It keeps no state: the tick and the text `difference` come in as
 * props, and clicks and keys go out through `onTick` and `onKey`. The grid's cursor finds the
 * button by its `data-patient` attribute.
 */
import type { RunTest } from '@orvane/application';
import { classes, Pill } from '@orvane/ui-kit';
import type { KeyboardEvent } from 'react';
import { ageLabel, sexLabel } from '../../patients/patient-text.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { shortDay } from '../../words/time-text.ts';

type PatientCellProps = {
  row: RunTest;
  /**
   * Tells the row from others with the same name. If it is empty, the small text is left out.
   */
  difference: string;
  ticked: boolean;
  onTick: (labTestId: string) => void;
  onKey: (event: KeyboardEvent<HTMLElement>) => void;
};

/** The cell that names a row's patient. A click on it ticks the row. */
export function PatientCell({ row, difference, ticked, onTick, onKey }: PatientCellProps) {
  const { labTestId, dayNumber, day, patient, priority } = row;
  // Years are shown as a bare number, such as 34. Other ages need their unit, because a 3 for
  // months would be read as years.
  const age = patient.age.unit === 'years' ? patient.age.value : ageLabel(patient.age);
  // The tooltip adds sex and age only if `held` is set.
  const who = patient.held ? `${patient.name}, ${sexLabel(patient.sex).charAt(0)} ${age}` : patient.name;
  return (
    <button
      type="button"
      data-patient=""
      aria-label={`${joinWithDots(`${dayNumber} ${patient.name}`, difference)}${ticked ? ' (ticked)' : ''}`}
      title={`${who}. Space ticks this row to submit.`}
      onClick={() => onTick(labTestId)}
      onKeyDown={onKey}
      className="flex w-full scroll-mt-12 items-start gap-2 px-2 py-2 text-start focus-visible:-outline-offset-2"
    >
      <span
        aria-hidden="true"
        className={classes(
          'mt-0.5 grid size-4 shrink-0 place-items-center rounded-tag border text-tiny leading-none font-bold',
          ticked ? 'border-accent-fill bg-accent-fill text-on-fill' : 'border-edge bg-paper',
        )}
      >
        {ticked && '✓'}
      </span>
      <span className="min-w-0 wrap-anywhere">
        <b className="font-mono tabular-nums">{dayNumber}</b> {patient.name}{' '}
        {difference && <span className="inline-block text-small text-muted">{difference}</span>}{' '}
        {priority === 'stat' && <Pill tone="late">STAT</Pill>}
        {priority === 'urgent' && <Pill tone="soon">URGENT</Pill>}
        {day && <span className="block text-small text-muted">{shortDay(day)}</span>}
      </span>
    </button>
  );
}
