/*
 * Draws one parameter of a test as a table row, with a second row below it if there are notes, a
 * cut-off answer or a question to show. The displayed value comes from the evaluated `entry`, and
 * typed text leaves through `onText`, so a change shows once the parent passes a new evaluation.
 * Findings get a wide field in place of the unit and reference cells, and long earlier texts then
 * move under that field. The flag and the comparison with the earlier result are derived from the
 * same entry, so they follow the typing.
 */
import type { PreviousResult } from '@orvane/application';
import { isFlaggedMark, isSameUnit, type Sex } from '@orvane/domain';
import { classes, Hint, Pill, Td, ValueField, type ValueFieldProps } from '@orvane/ui-kit';
import { useId, useRef } from 'react';
import { shortDateText } from '../../words/date-texts.ts';
import { referenceFor } from '../lab-text.ts';
import { DoubtfulQuestion } from './doubtful-question.tsx';
import type { EvaluatedEntry } from './entry-model.ts';
import { entryFieldAttributes, valueKind } from './entry-stops.ts';
import { FlagTag } from './flag-tag.tsx';
import { ReferenceCell } from './reference-cell.tsx';
import { UnitCell } from './unit-cell.tsx';
import { useCutOffAnswers } from './use-cut-off-answers.ts';
import { useValueTyping } from './use-value-typing.ts';
import { flagOf, isCritical, markWords, shownMark, trendArrow } from './value-marks.ts';
import { valueNotes } from './value-notes.ts';
import { isFindingsText, isLongText, SEE_BELOW } from './values-table.tsx';

export type ParameterRowProps = {
  /** The id of the test on this invoice, not of the test in the catalog. */
  testId: string;
  entry: EvaluatedEntry;
  /** The patient's last released value from an earlier invoice. */
  previous?: PreviousResult | undefined;
  /**
   * Decides on which calendar day the previous result's date falls.
   */
  timeZone: string;
  /**
   * If false, the field is read-only and its stop is "locked", so Enter, Tab and the arrow keys
   * pass over it.
   */
  editable: boolean;
  onText: (text: string) => void;
  /** Set while the user is asked whether a value far outside its range is right. */
  asking?: { onConfirm: () => void; onCancel: () => void } | undefined;
  fieldSize?: ValueFieldProps['size'];
  /**
   * If the reference text lists one normal range for each sex, only the range for this sex is shown. Null shows the whole text.
   */
  sex?: Sex | null;
  /**
   * False hides only the "no-check" pill. Flags and other marks still appear.
   */
  showNoCheck?: boolean;
  /** The value as it was released, if the user is now correcting released results. */
  released?: string;
};

const HOW_CALCULATED =
  'Worked out from the other results. Press F9 to type a value yourself, and F9 again to go back to the worked-out one. The approver can see a typed value.';

/**
 * Shared by the released and the previous text below a wide field. `whitespace-pre-line` keeps the
 * line breaks of findings.
 */
const EARLIER_TEXT = 'mt-1 text-small wrap-anywhere whitespace-pre-line text-muted';

/**
 * A table row with the field for one value. Also shows whether the value is too high or too low, and the patient's previous
 * value.
 */
export function ParameterRow(props: ParameterRowProps) {
  const { testId, entry, previous, timeZone, editable, onText, asking } = props;
  const { fieldSize = 'sm', sex = null, showNoCheck = true, released } = props;
  const { param, value, readOnly } = entry;
  // These props are spread into the field first, so the explicit ones after them, such as `value`,
  // win if a name occurs twice.
  const typing = useValueTyping(param, onText);
  const linesId = useId();
  const row = useRef<HTMLTableRowElement>(null);
  const isCutOff = useCutOffAnswers(row, [entry]).length > 0;

  const critical = isCritical(entry);
  // Both sides are trimmed, so "13.2 " doesn't count as a correction of "13.2". Without a released
  // value nothing is ever marked as changed.
  const isChanged = released !== undefined && released.trim() !== value.trim();
  // A critical value keeps its warning colour even if it was also changed. While the question
  // about a doubtful value is open, the colour appears without the delay.
  const tint = critical ? 'bg-warn-tint' : isChanged && 'bg-late-tint';
  // The background colour appears with a delay, so that it doesn't flash while the user types. The first digit of a value alone
  // is nearly always far outside the range.
  const ground = classes(tint, tint && !asking && 'animate-settled-ground');
  // Calculated values count as numbers because F9 opens them for typing, which then needs the
  // decimal keypad too.
  const isNumber = param.resultType === 'number' || param.resultType === 'calculated';
  const reference = referenceFor(param.referenceText, sex);
  const lines = valueNotes(entry, editable ? 'Typed over the calculation (F9 gives it back)' : null);
  // Also decides whether the field gets `aria-describedby`, so that it never points to a row that
  // isn't drawn.
  const hasLines = isCutOff || lines.length > 0 || asking !== undefined;
  // A wide field spans 3 columns and replaces the unit and reference cells, so the row still has 6
  // columns: 1 + 3 + 1 + 1. A released column makes it 7. The second row has to match, hence its 1
  // + 5 or 2 + 5.
  const isWide = isFindingsText(param, reference);
  // Short texts stay in their own column even beside a wide field. If a long one moves below, its
  // cell stays and points there, because dropping the cell would shift the columns after it.
  const isReleasedBelow = isWide && released !== undefined && isLongText(released);
  const isPreviousBelow = isWide && previous !== undefined && isLongText(previous.value);
  const before = previous && <Before entry={entry} previous={previous} timeZone={timeZone} />;
  return (
    <>
      <tr ref={row} className={classes(ground, param.resultType === 'text' && '*:align-top!')}>
        <Td strong={critical} className="wrap-anywhere">
          {param.name}
          {param.resultType === 'calculated' && (
            <span className="ml-1.5">
              <Hint label={param.name}>{HOW_CALCULATED}</Hint>
            </span>
          )}
        </Td>
        {isReleasedBelow && <Td className="text-small text-muted">{SEE_BELOW}</Td>}
        {released !== undefined && !isReleasedBelow && (
          <Td end className={classes('font-mono wrap-anywhere tabular-nums', isChanged && 'text-muted line-through')}>
            {released.trim() === '' ? '—' : released}
          </Td>
        )}
        <Td colSpan={isWide ? 3 : 1} className="py-1">
          <ValueField
            {...typing}
            {...entryFieldAttributes(valueKind(entry, editable), testId, param.code)}
            label={param.name}
            value={value}
            size={fieldSize}
            words={param.resultType === 'choice'}
            multiline={param.resultType === 'text'}
            readOnly={!editable || readOnly}
            outside={isFlaggedMark(entry.mark)}
            inputMode={isNumber ? 'decimal' : undefined}
            placeholder={readOnly ? 'Calculated' : undefined}
            title={readOnly && editable ? 'Calculated (F9 to type over it)' : undefined}
            className="placeholder:font-sans placeholder:text-small placeholder:font-normal"
            aria-invalid={entry.problem !== null || undefined}
            aria-describedby={hasLines ? linesId : undefined}
          />
          {isReleasedBelow && <p className={EARLIER_TEXT}>Released: {released}</p>}
          {isPreviousBelow && <p className={EARLIER_TEXT}>{before}</p>}
        </Td>
        {!isWide && (
          <>
            <UnitCell unit={param.unit} />
            <ReferenceCell param={param} reference={reference} />
          </>
        )}
        <Td>
          <Flag entry={entry} showNoCheck={showNoCheck} />
        </Td>
        <Td className="text-small text-muted">{isPreviousBelow ? SEE_BELOW : before}</Td>
      </tr>
      {hasLines && (
        <tr className={ground}>
          <td colSpan={released === undefined ? 1 : 2} />
          <td id={linesId} colSpan={5} className="relative px-2 text-small wrap-anywhere">
            {/* Screen readers read the whole answer in its box. */}
            {isCutOff && (
              <p aria-hidden="true" className="last:pb-1.5">
                {value}
              </p>
            )}
            {lines.map(({ key, text, isProblem }) => (
              <p
                key={key}
                className={classes('animate-settled last:pb-1.5', isProblem ? 'font-semibold text-warn' : 'text-muted')}
              >
                {text}
              </p>
            ))}
            {asking && (
              <DoubtfulQuestion value={value} {...asking}>
                Is {value.trim()} right? It is far outside the range for this patient.
              </DoubtfulQuestion>
            )}
          </td>
        </tr>
      )}
    </>
  );
}

/**
 * Tries a flag first, then the "no-check" pill, then plain words. The "(set by hand)" note belongs
 * to the flag alone; in the other cases the wording is left to `markWords`.
 */
function Flag({ entry, showNoCheck }: { entry: EvaluatedEntry; showNoCheck: boolean }) {
  const shown = shownMark(entry);
  const flag = flagOf({ ...entry, shown });
  if (flag) {
    return (
      <>
        <FlagTag flag={flag} />
        {entry.markOverride && <span className="ml-1 text-tiny text-muted">(set by hand)</span>}
      </>
    );
  }
  // Returning null leaves the cell empty, but the row still draws the cell itself.
  if (shown === 'no-check') return showNoCheck ? <Pill>{markWords(entry)}</Pill> : null;
  return markWords(entry);
}

type BeforeProps = { entry: EvaluatedEntry; previous: PreviousResult; timeZone: string };

function Before({ entry: { param, value }, previous, timeZone }: BeforeProps) {
  // An earlier result without a recorded unit is treated as having the same unit, so it can still
  // get an arrow.
  const hasOtherUnit = previous.unit !== undefined && !isSameUnit(previous.unit, param.unit);
  const isNumber = param.resultType === 'number' || param.resultType === 'calculated';
  // Numbers in different units can't be compared, so the old unit takes the arrow's place: 132 g/L
  // before a value in g/dL reads "Before: 132 g/L". For texts and choices in the same unit this is
  // false, and the filter below drops it, so no stray space or word is left.
  const beside = hasOtherUnit ? previous.unit : isNumber && trendArrow(value, previous.value);
  return (
    <>
      {['Before:', previous.value, beside].filter(Boolean).join(' ')}{' '}
      <span className="inline-block">({shortDateText(previous.placedAt, timeZone)})</span>
    </>
  );
}
