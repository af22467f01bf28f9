/*
 * Draws the table in which an approver reads a submitted test. `Submitted` evaluates the values,
 * finds the deleted ones and decides which parameters get a row. It also looks for one reason why
 * no number was checked. If there is one, it stands above the table and the rows leave out their
 * own "Not checked". Each row then picks its layout, colour and flag from its evaluated entry.
 */
import type { LabTestView, PreviousResult } from '@orvane/application';
import { findMarkingRule, isFlaggedMark, isInForce, isSameUnit, localParts } from '@orvane/domain';
import { classes, Hint, Notice, Td } from '@orvane/ui-kit';
import { dayMonthAndYear } from '../../words/time-text.ts';
import { type EvaluatedEntry, isBlank, reportOrder } from '../entry/entry-model.ts';
import { FlagTag } from '../entry/flag-tag.tsx';
import { ReferenceCell } from '../entry/reference-cell.tsx';
import { UnitCell } from '../entry/unit-cell.tsx';
import { flagOf, isCritical, markWords } from '../entry/value-marks.ts';
import { isFindingsText, isLongText, SEE_BELOW, type ValuesColumn, ValuesTable } from '../entry/values-table.tsx';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import { referenceFor } from '../lab-text.ts';
import { evaluateSubmittedValues, findDeletedFromTest, isNumber, unchecked } from './judged-values.ts';

export const MARK_HINT =
  'High or Low: outside the reference range for this patient’s age and sex. C: Critical, far outside the range (more than five times the high limit or under a fifth of the low limit). Check it was typed right. Abnormal: an answer not marked normal for this parameter. Not checked: the result has < or >, or no reference rule covers this patient’s age and sex, so read the value against the reference yourself.';

/**
 * The order must match the cells of `ValueRow`, where a wide result spans Result, Unit and
 * Reference.
 */
const COLUMNS: readonly ValuesColumn[] = [
  { heading: 'Parameter' },
  { heading: 'Result', width: 'w-[19%]' },
  { heading: 'Unit', width: 'w-[13%]' },
  { heading: 'Reference', width: 'w-[18%]' },
  { heading: 'Flag', width: 'w-[13%]', hint: <Hint label="Flag">{MARK_HINT}</Hint> },
  { heading: 'Previous', width: 'w-[16%]' },
];

/** Formats a time as a date such as "6 Nov 2026", in the lab's time zone. */
const DATE = (timeZone: string) => (instant: string) => dayMonthAndYear(localParts(instant, timeZone));

type SubmittedProps = {
  view: LabTestView;
  /** The lab's time zone. */
  timeZone: string;
};

/** Shows the approver a table of a submitted test's values, each beside the patient's previous value. */
export function Submitted({ view, timeZone }: SubmittedProps) {
  const { dayNumber, test, state, patient, previous } = view;
  const evaluated = evaluateSubmittedValues(view);
  const deleted = findDeletedFromTest(view);
  // A blank parameter that is typed in keeps its row and reads "Empty" or "Deleted". A blank
  // calculated one is left out, unless its value was deleted after the submit.
  const parameters = reportOrder(test).filter(({ code, resultType }) => {
    const entry = evaluated.get(code);
    return resultType !== 'calculated' || deleted.has(code) || (entry !== undefined && !isBlank(entry));
  });
  const numbers = [...evaluated.values()].filter(entry => isNumber(entry) && !isBlank(entry));
  // `every` is true for an empty list, so the length is tested first. Otherwise a test without
  // numbers would claim that its values weren't checked.
  const whyNoneChecked = numbers.length > 0 && numbers.every(unchecked) ? findCommonReason(view, numbers) : null;
  return (
    <div className="grid gap-2">
      {whyNoneChecked && (
        <p className="text-small font-semibold text-warn">
          No value was checked: {whyNoneChecked}. Read each value against its reference.
        </p>
      )}
      <ValuesTable
        label={`${test.shortCode} of ${dayNumber}`}
        columns={COLUMNS}
        entry={{ parameters, entries: new Map(), evaluated }}
      >
        {entry => (
          <ValueRow
            entry={entry}
            isDeleted={deleted.has(entry.param.code)}
            reference={referenceFor(entry.param.referenceText, patient.held ? patient.sex : null)}
            previous={previous[entry.param.code]}
            dateOf={DATE(timeZone)}
            saysNotChecked={whyNoneChecked === null}
          />
        )}
      </ValuesTable>
      {state.remark.trim() !== '' && <p className="wrap-anywhere whitespace-pre-line">Remark: {state.remark}</p>}
      {!patient.held && <Notice tone="problem">{ENTRY_PROBLEMS.PATIENT_NOT_HELD}</Notice>}
    </div>
  );
}

/**
 * Returns why none of these numbers was compared with a reference range. Null if the reasons differ. Each value is then marked as
 * not checked instead.
 */
function findCommonReason({ test, patient }: LabTestView, numbers: readonly EvaluatedEntry[]): string | null {
  // Covered means that a marking rule is found for this patient, whether or not the value could be
  // compared with it.
  const isCovered = ({ rules }: EvaluatedEntry['param']) => findMarkingRule(rules, patient) !== undefined;
  // The numbers passed in are all unchecked. If each has a rule that covers the patient, the
  // missing rule can't be the reason, which leaves the form of the result, such as <20.
  if (numbers.every(({ param }) => isCovered(param))) return 'a result with < or > is not compared with the reference range';
  // From here at least one number has no covering rule. If another parameter of the test has one,
  // no single sentence is true of the whole test. For example, with <20 under a covering rule and
  // 35 under none, each row says "Not checked" itself.
  if (test.parameters.some(isCovered)) return null;
  // No parameter has a covering rule now. A rule in force must therefore be for other patients,
  // and without any in force the ranges weren't active.
  return test.parameters.some(({ rules }) => rules.some(isInForce))
    ? 'no reference rule of this test covers this patient’s age and sex'
    : 'the ranges of this test were not active when it was ordered';
}

type ValueRowProps = {
  entry: EvaluatedEntry;
  /** True if the value was deleted after the test was submitted. */
  isDeleted: boolean;
  reference: string;
  /**
   * Undefined if there is no earlier value for this parameter. The last cell then shows a dash.
   */
  previous: PreviousResult | undefined;
  dateOf: (instant: string) => string;
  /**
   * False if the reason already stands above the table, so that it isn't repeated in each row.
   */
  saysNotChecked: boolean;
};

function ValueRow({ entry, isDeleted, reference, previous, dateOf, saysNotChecked }: ValueRowProps) {
  // `notes` may hold the same text twice. Each text is shown once, because it also serves as the
  // React key.
  const { param, value, mark, isEndMissing, calculatedOverride, notes } = entry;
  const critical = isCritical(entry);
  // A wide row has no unit and reference cells. Its result spans three columns instead, so the row
  // still fills all six.
  const isWide = isFindingsText(param, reference);
  // A long earlier text goes below the current one, where it has the width of three columns. The
  // last cell then only points to it.
  const isPreviousBelow = isWide && previous !== undefined && isLongText(previous.value);
  // Critical is tested first, so a critical value that is also flagged gets the stronger colour.
  const tone = critical ? 'text-warn' : isFlaggedMark(mark) ? 'text-late' : undefined;
  return (
    // The cells are aligned at the top. Unit, reference and flag are then level with the value, not with the notes below it.
    <tr className={classes('*:align-top!', critical && 'bg-warn-tint')}>
      <Td strong={critical} className="wrap-anywhere">
        {param.name}
      </Td>
      <Td colSpan={isWide ? 3 : 1} className="wrap-anywhere">
        {isBlank(entry) ? (
          <span className={isDeleted ? 'font-semibold text-warn' : 'text-muted'}>{isDeleted ? 'Deleted' : 'Empty'}</span>
        ) : (
          <b className={classes('font-semibold whitespace-pre-line', tone)}>{value}</b>
        )}
        {isEndMissing && (
          <p className="text-small font-semibold text-warn">The end of this text is missing, so the test must be sent back.</p>
        )}
        {calculatedOverride && <p className="text-small text-muted">Typed over the calculation</p>}
        {[...new Set(notes)].map(note => (
          <p key={note} className="text-small text-muted">
            {note}
          </p>
        ))}
        {isPreviousBelow && (
          <p className="mt-1 text-small whitespace-pre-line text-muted">
            Previous: {previous.value} ({dateOf(previous.placedAt)})
          </p>
        )}
      </Td>
      {!isWide && (
        <>
          <UnitCell unit={param.unit} />
          <ReferenceCell param={param} reference={reference} />
        </>
      )}
      <Td className={classes(isFlaggedMark(mark) && 'font-bold text-warn')}>
        <Flag entry={entry} saysNotChecked={saysNotChecked} />
      </Td>
      {isPreviousBelow ? (
        <Td className="text-small text-muted">{SEE_BELOW}</Td>
      ) : (
        <Before previous={previous} unit={param.unit} dateOf={dateOf} />
      )}
    </tr>
  );
}

function Flag({ entry, saysNotChecked }: Pick<ValueRowProps, 'entry' | 'saysNotChecked'>) {
  // Gives `false` when the reason stands above the table, and React then leaves the cell empty.
  if (unchecked(entry)) return saysNotChecked && 'Not checked';
  const flag = flagOf({ ...entry, shown: entry.mark });
  // Without a flag the cell falls back on the words for the entry's mark.
  if (!flag) return markWords(entry);
  return (
    <>
      <FlagTag flag={flag} /> {entry.markOverride && <span className="text-tiny font-normal text-muted">(set by hand)</span>}
    </>
  );
}

/** The cell with the patient's last value from an earlier invoice. */
function Before({ previous, unit, dateOf }: Pick<ValueRowProps, 'previous' | 'dateOf'> & { unit: string }) {
  // Screen readers skip the dash and read "None" instead.
  if (!previous) {
    return (
      <Td className="text-muted">
        <span aria-hidden="true">—</span>
        <span className="sr-only">None</span>
      </Td>
    );
  }
  const date = dateOf(previous.placedAt);
  // The earlier unit is shown only if it was recorded and differs from today's. A previous 5.4 in
  // mmol/L reads "5.4 mmol/L" beside a parameter in mg/dL, but just "5.4" beside one in mmol/L.
  return (
    <Td title={`Invoice of ${date}`} className="wrap-anywhere">
      {previous.value}
      {previous.unit !== undefined && !isSameUnit(previous.unit, unit) && ` ${previous.unit}`}{' '}
      <span className="text-small whitespace-nowrap text-muted">{date}</span>
    </Td>
  );
}
