/*
 * Shows the figures beside the day book as short lists of labels and amounts, with the result
 * between them. `DayBookFigures` picks the amounts from the report and passes them to
 * `SideFigures` for drawing. For a closed month, the saved result replaces the report's own, while
 * the other figures still come from the report. `MonthClosedNote` separately tells when and by
 * whom the month was closed.
 */
import type { DayBookReport } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import { shortDay } from '@orvane/templates/table';
import { Amount, SECTION_TITLE } from '@orvane/ui-kit';
import { formatRupees } from '../../words/money-text.ts';
import { moneyCell } from '../money-cells.tsx';

/**
 * Without a `key`, the label identifies the row, so labels must differ within one list.
 */
type Figure = {
  key?: string;
  label: string;
  paise: number;
  /** Whether a zero is shown as "₹0" instead of a dash. */
  whole?: boolean;
};

function SideFigures({ title, figures }: { title: string; figures: readonly Figure[] }) {
  return (
    <section aria-label={title}>
      <h3 className={SECTION_TITLE}>{title}</h3>
      <dl className="mt-1 grid grid-cols-1 gap-1 text-small">
        {figures.map(({ key, label, paise, whole = false }) => (
          <div key={key ?? label} className="flex items-baseline justify-between gap-2">
            <dt title={label} className="min-w-0 truncate text-muted">
              {label}
            </dt>
            <dd>{whole ? <Amount paise={paise} format={formatRupees} /> : moneyCell(paise)}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

type DayBookFiguresProps = {
  report: DayBookReport;
  /** The month's result (income minus expenses), as saved when the month was closed. Undefined if it isn't closed. */
  frozenPaise: number | undefined;
};

/** Shows the lab's sales, income and expenses in the selected days. */
export function DayBookFigures({ report, frozenPaise }: DayBookFiguresProps) {
  const { sales, apart, byCategory } = report;
  // Keeps the report's order of categories. The id is the key, because a category's name could
  // equal another label in the list. A category with a total of zero shows "₹0", while the fixed
  // figures show a dash.
  const categories = (wanted: 'income' | 'expense'): Figure[] =>
    byCategory
      .filter(({ kind }) => kind === wanted)
      .map(({ categoryId, name, amountPaise }) => ({ key: categoryId, label: name, paise: amountPaise, whole: true }));
  // Worked out first, because the whole section is left out if there are no expenses. Income
  // categories join the sales in a section that is always shown.
  const expenses = categories('expense');
  // The label and the amount of the result both depend on whether `frozenPaise` is set, not on its
  // size. A month closed with a result of 0 therefore still shows 0 "as closed", and not
  // `netPaise`.
  return (
    <>
      <SideFigures
        title="Sales and income"
        figures={[
          { label: 'Sales paid by patients', paise: sales.patientPaysPaise },
          { label: 'Sales paid by clients', paise: sales.clientPaysPaise },
          { label: 'Tax in sales', paise: sales.taxPaise },
          ...categories('income'),
        ]}
      />
      {expenses.length > 0 && <SideFigures title="Expenses" figures={expenses} />}
      <ResultLine
        label={frozenPaise === undefined ? 'Result for these days' : 'Result, as closed'}
        paise={frozenPaise ?? report.netPaise}
      />
      <SideFigures
        title="Shown apart, not in the result"
        figures={[
          { label: 'Collected of these sales', paise: apart.collectedOfSalesPaise },
          { label: 'Patients still to pay', paise: apart.patientUnpaidPaise },
          { label: 'Clients owe', paise: apart.clientsOwedPaise },
          { label: 'Owed to vendors', paise: apart.vendorsOwedPaise },
          { label: 'Paid to vendors', paise: apart.paidToVendorsPaise },
          { label: 'Vendors not invoiced yet', paise: apart.vendorsUnbilledPaise },
        ]}
      />
    </>
  );
}

/**
 * The amount is signed, so a loss can be told from a profit.
 */
const ResultLine = ({ label, paise }: { label: string; paise: number }) => (
  <p className="flex items-baseline justify-between gap-2 border-y py-2 font-bold">
    {label}
    <Amount signed paise={paise} format={formatRupees} />
  </p>
);

type MonthClosedNoteProps = { closedAt: string; closedByName: string | null; timeZone: string };

/**
 * The closing time is turned into a day in the given time zone, since the same moment can fall on
 * different dates. Without a name, the note ends after the date.
 */
export const MonthClosedNote = ({ closedAt, closedByName, timeZone }: MonthClosedNoteProps) => (
  <p className="text-small text-muted">
    Closed on {shortDay(calendarDate(closedAt, timeZone))}
    {closedByName && ` by ${closedByName}`}
  </p>
);
