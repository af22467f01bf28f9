// The form for a vendor's invoice, or for the opening balance: what the lab owed the vendor before it used this program.
import type { VendorInvoiceReceived } from '@orvane/contracts';
import { calendarDate, REASON_MAX } from '@orvane/domain';
import {
  Button,
  ChoiceGroup,
  completeYear,
  DateField,
  Dialog,
  FormFoot,
  INVALID_DATE,
  Notice,
  SelectField,
  submitOnEnter,
  TextField,
} from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { useChange } from '../../records/use-change.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { parseRupees } from '../../words/money-text.ts';
import { NOT_A_DATE, type RefusalWords } from '../../words/refusal.ts';
import { monthName } from '../day-book/months.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import { EARLIEST_DAY, monthOf, monthRange, shiftMonth } from '../report-days.ts';

const NUMBER_MAX = 60;

/** Shown as soon as the user chooses a date before today, because the save request would be refused. */
export const ONLY_TODAY = 'Choose today’s date. Write the date on the invoice in the note.';

/**
 * The spread comes first so that the entry after it wins: a LAB_BUSINESS_DAY_MISMATCH refusal
 * shows ONLY_TODAY, whatever text ENTRY_PROBLEMS has for that code.
 */
const PROBLEMS: RefusalWords = { ...ENTRY_PROBLEMS, LAB_BUSINESS_DAY_MISMATCH: ONLY_TODAY };

const USES = [
  { value: 'tests', label: 'For tests' },
  { value: 'other', label: 'Not for tests' },
] as const;

/**
 * Steps back one month from the month of `day`, so any day in March gives the range and name of
 * February. `day` must be a real date: the form passes today instead while its date field is empty
 * or invalid.
 */
export function monthBefore(day: string): { from: string; to: string; name: string } {
  const month = shiftMonth(monthOf(day), -1);
  return { ...monthRange(month, day), name: monthName(month) };
}

/** What the user can choose as the purpose of the invoice: tests done by an outside lab, or an expense category. */
type Purpose = {
  /**
   * Decides whether the form asks if the invoice is for tests. If false, that question and the
   * period fields never appear.
   */
  outlab: boolean;
  /**
   * If this is empty, the form doesn't ask for a category, and `voucherEntryCategoryId` is saved
   * as null.
   */
  categories: readonly { id: string; name: string }[];
  /**
   * Preselected only if `categories` contains it. Otherwise the user has to choose.
   */
  defaultCategoryId: string | null;
};

/**
 * What `save` receives. A question that the form didn't ask is passed as null, even if its field
 * still holds a value from before it was hidden.
 */
type AmountValues = Required<Pick<VendorInvoiceReceived, 'amountPaise' | 'note'>> & {
  day: string;
  invoiceNumber: string | null;
  periodFrom: string | null;
  periodTo: string | null;
  voucherEntryCategoryId: string | null;
  /**
   * Null if the vendor isn't an outside lab, which is different from false: false means that the
   * user chose "Not for tests".
   */
  forTests: boolean | null;
};

type AmountFormProps = {
  /**
   * The heading of the dialog, with the vendor's name. The form inside the dialog has the shorter `title` as its accessible name.
   */
  heading: string;
  title: string;
  dayLabel: string;
  timeZone: string;
  /**
   * Whether an amount of 0 can be saved. An empty or unreadable amount is refused either way.
   */
  allowZero: boolean;
  /** What the invoice is for. Null for an opening balance. */
  purpose: Purpose | null;
  /**
   * Called on every render with the day after its year was completed. That can be an empty string
   * or INVALID_DATE, so the function must cope with both.
   */
  dayNote: (day: string, today: string) => ReactNode;
  /** Rejects with an error code if the record is refused. */
  save: (values: AmountValues) => Promise<unknown>;
  /**
   * Runs only after `save` has resolved. If `save` rejects, the dialog stays open with what the
   * user typed.
   */
  onDone: () => void;
  onClose: () => void;
  onDraft: ReportDraft;
};

/**
 * All inputs are kept as typed in `fields`. Each render derives from them the completed dates and
 * which questions to ask, and `refusalOf`, `submit` and the JSX share these results, so what is
 * checked, saved and shown can't disagree.
 */
export function AmountForm(props: AmountFormProps) {
  const { heading, title, dayLabel, timeZone, allowZero, purpose, dayNote, save, onDone, onClose, onDraft } = props;
  // Midnight may pass while the form is open, so the day is calculated on every render.
  const today = calendarDate(new Date(), timeZone);
  // Without this check, the form could hold a category id that isn't among the options, and the
  // test for an empty category would let it through.
  const isOffered = purpose?.categories.some(({ id }) => id === purpose.defaultCategoryId);
  const [fields, setFields] = useState({
    day: today,
    amount: '',
    note: '',
    invoiceNumber: '',
    isForTests: true,
    categoryId: (isOffered && purpose?.defaultCategoryId) || '',
    periodFrom: '',
    periodTo: '',
  });
  // Merges into the newest state rather than the rendered one, so two changes before the next
  // render don't overwrite each other.
  const change = (changed: Partial<typeof fields>) => setFields(now => ({ ...now, ...changed }));
  const { run, busy, problem, setProblem } = useChange(() => {}, PROBLEMS);
  const { categoryId } = fields;
  // Only typed text counts as a draft. The day, the category and the choice of use are left out,
  // because the day and the choice are filled in from the start and the category may be.
  useDraft(
    onDraft,
    [fields.amount, fields.note, fields.invoiceNumber, fields.periodFrom, fields.periodTo].some(text => text !== ''),
  );
  // Years are completed here as well as on blur, because pressing Enter submits while the date
  // field still has the focus.
  const [day, periodFrom, periodTo] = [completeYear(fields.day), completeYear(fields.periodFrom), completeYear(fields.periodTo)];

  const isOutlab = purpose?.outlab ?? false;
  // The period and the category exclude each other. An outside lab's invoice for tests asks for a
  // period, its other invoices ask for a category, and so do invoices of other vendors. For those,
  // `isForTests` stays true but has no effect, because `isOutlab` is false.
  const asksPeriod = isOutlab && fields.isForTests;
  const asksCategory = purpose !== null && purpose.categories.length > 0 && !asksPeriod;

  // Returns the first reason not to save, or null if there is none. The order matters:
  // INVALID_DATE must be ruled out before the dates are compared as text.
  function refusalOf(amountPaise: number | null): string | null {
    if (amountPaise === null || (amountPaise === 0 && !allowZero)) return ENTRY_PROBLEMS.AMOUNT;
    if (day === '') return 'Choose the date.';
    // The period is optional, so empty dates are dropped before the checks. Period dates typed
    // before the user switched to "Not for tests" are ignored, since their fields are hidden and
    // couldn't be corrected.
    const dates = [day, ...(asksPeriod ? [periodFrom, periodTo] : [])].filter(date => date !== '');
    if (dates.includes(INVALID_DATE)) return NOT_A_DATE;
    if (dates.some(date => date > today)) return ENTRY_PROBLEMS.FUTURE_DAY;
    if (dates.some(date => date < EARLIEST_DAY)) return ENTRY_PROBLEMS.LONG_AGO;
    // True if exactly one end of the period is filled in. Two empty ends pass: `isHalf` is false,
    // and an empty string isn't greater than another. The same day at both ends passes too, as a
    // period of one day.
    const isHalf = (periodFrom === '') !== (periodTo === '');
    if (asksPeriod && (isHalf || periodFrom > periodTo)) return ENTRY_PROBLEMS.PERIOD_INVALID;
    return asksCategory && categoryId === '' ? 'Choose a category.' : null;
  }

  function submit() {
    // Null if the amount can't be read. `refusalOf` refuses null, so the `?? 0` below only
    // satisfies the type checker and never turns bad input into a zero amount.
    const amountPaise = parseRupees(fields.amount);
    const refusal = refusalOf(amountPaise);
    if (refusal !== null) return setProblem(refusal);
    // The refusal is checked before `run`, so a form with a known problem sends no request.
    run(async () => {
      await save({
        day,
        amountPaise: amountPaise ?? 0,
        note: fields.note.trim() || null,
        invoiceNumber: fields.invoiceNumber.trim() || null,
        periodFrom: (asksPeriod && periodFrom) || null,
        periodTo: (asksPeriod && periodTo) || null,
        voucherEntryCategoryId: asksCategory ? categoryId : null,
        forTests: isOutlab ? fields.isForTests : null,
      });
      onDone();
    });
  }

  // An empty or invalid date has no month to step back from, so today is used. The button that
  // fills in the previous month therefore always has a name to show.
  const before = monthBefore(day === '' || day === INVALID_DATE ? today : day);
  // Shared by all three date fields. `key` selects the part of `fields` to read and write, and
  // today is the latest day for each.
  const dayField = (label: string, key: 'day' | 'periodFrom' | 'periodTo') => (
    <DateField
      label={label}
      max={today}
      value={fields[key]}
      onChange={date => change({ [key]: date })}
      // Completes the year only when the field loses the focus. While the user types, the field reports unfinished years.
      onBlur={() => change({ [key]: completeYear(fields[key]) })}
    />
  );
  return (
    <Dialog open title={heading} width="md" busy={busy} onClose={onClose}>
      <form
        aria-label={title}
        noValidate
        className="grid gap-4"
        onKeyDown={submitOnEnter}
        onSubmit={event => {
          // Without this, the browser would submit the form itself and load a new page, losing the
          // entry.
          event.preventDefault();
          submit();
        }}
      >
        <div className="grid items-start gap-x-4 gap-y-3 sm:grid-cols-2">
          {dayField(dayLabel, 'day')}
          {purpose && (
            <TextField
              label="Invoice no (optional)"
              maxLength={NUMBER_MAX}
              data-autofocus=""
              value={fields.invoiceNumber}
              onChange={event => change({ invoiceNumber: event.target.value })}
            />
          )}
          <TextField
            label="Amount (₹)"
            inputMode="decimal"
            data-autofocus={purpose ? undefined : ''}
            value={fields.amount}
            onChange={event => change({ amount: event.target.value })}
          />
          <TextField
            label="Note (optional)"
            maxLength={REASON_MAX}
            value={fields.note}
            onChange={event => change({ note: event.target.value })}
          />
          {isOutlab && (
            <ChoiceGroup
              legend="What it is for"
              value={fields.isForTests ? 'tests' : 'other'}
              options={USES}
              onChange={use => change({ isForTests: use === 'tests' })}
            />
          )}
          {asksCategory && (
            <SelectField
              label="Category"
              value={categoryId}
              options={[
                { value: '', label: 'Choose a category' },
                ...purpose.categories.map(({ id, name }) => ({ value: id, label: name })),
              ]}
              onChange={chosen => change({ categoryId: chosen })}
            />
          )}
        </div>
        {asksPeriod && (
          <fieldset className="grid min-w-0 gap-x-4 gap-y-2 sm:grid-cols-2">
            <legend className="mb-2 flex items-center gap-3 text-small font-semibold text-muted">
              Period the invoice covers (optional)
              <Button size="xs" onClick={() => change({ periodFrom: before.from, periodTo: before.to })}>
                Whole of {before.name}
              </Button>
            </legend>
            {dayField('Period from', 'periodFrom')}
            {dayField('Period to', 'periodTo')}
          </fieldset>
        )}
        {dayNote(day, today)}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button size="sm" type="submit" variant="primary" busy={busy}>
            Save
          </Button>
          <Button size="sm" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
        </FormFoot>
      </form>
    </Dialog>
  );
}
