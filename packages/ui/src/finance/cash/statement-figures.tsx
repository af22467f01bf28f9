/*
 * Renders the summary of a collection statement as tiles, one for each group from
 * `statementSummaryGroups`. A tile's main number comes from `statementHeadline` instead, and
 * BIG_FIGURES links the two by the group's title and the headline's name. These strings must
 * therefore match the ones from the templates package exactly. The group's own lines stand below
 * the main number, and its `after` lines follow in a separate list. The only arithmetic done here
 * is applying a line's sign.
 */
import type { CollectionStatement } from '@orvane/contracts';
import { type SummaryLine, statementHeadline, statementSummaryGroups } from '@orvane/templates/table';
import { Amount, StatTile } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { formatRupees } from '../../words/money-text.ts';
import { moneyCell } from '../money-cells.tsx';

type Summary = CollectionStatement['summary'];

/**
 * One object shared by several fields of EMPTY_SUMMARY, so it must not be changed in place.
 */
const NOTHING = { cashPaise: 0, digitalPaise: 0 };

/** Shown in the tiles until a statement has loaded, so that their layout doesn't change. */
export const EMPTY_SUMMARY: Summary = {
  patientInvoiceCount: 0,
  netPaise: 0,
  discountPaise: 0,
  serviceChargePaise: 0,
  taxPaise: 0,
  creditPaise: 0,
  cashAtInvoicingPaise: 0,
  onlineAtInvoicingPaise: 0,
  cancelledPaid: NOTHING,
  pendingMarkedPaise: 0,
  pendingCollected: { ...NOTHING, olderPatientInvoicesPaise: 0 },
  stillUnpaidPaise: 0,
  onlineTotalPaise: 0,
  patientRefunds: NOTHING,
  drawerExpensesPaise: 0,
  drawerIncomePaise: 0,
  outsideDrawerExpensesPaise: 0,
  netCashPaise: 0,
};

/**
 * Each tile's main number. `headline` is the number's name in `statementHeadline`. `said` is the label of a line that is hidden,
 * because the tile already shows its number.
 */
const BIG_FIGURES: Readonly<Record<string, { label: string; headline: string; said?: string }>> = {
  Billed: { label: 'Net billed', headline: 'Net billed', said: 'Net billed' },
  'Cash in the drawer': { label: 'Net cash', headline: 'Net cash' },
  Online: { label: 'Net online', headline: 'Net online' },
  'Still owed': { label: 'Pending', headline: 'Still unpaid', said: 'Patients still to pay' },
};

/** The four summary tiles of a collection statement. */
export function StatementFigures({ summary = EMPTY_SUMMARY }: { summary?: Summary | undefined }) {
  // Turns the name and figure pairs into a map, so that each tile can find its number by name.
  // Before a statement has loaded, this runs on EMPTY_SUMMARY.
  const headline = new Map(statementHeadline(summary));
  return (
    <div role="group" aria-label="Headline" className="@container">
      <div className="grid grid-cols-2 gap-3 @min-[64rem]:grid-cols-4">
        {statementSummaryGroups(summary).map(({ title, lines, after }) => {
          // A group without an entry in BIG_FIGURES still gets a tile: its title then serves as
          // both the label and the name to look up.
          const big = BIG_FIGURES[title] ?? { label: title, headline: title };
          const figure = headline.get(big.headline);
          // Not every headline figure has to be an amount, so `paise` is checked first. A name
          // that isn't found also gives 0, which is why a renamed headline needs the same change
          // in BIG_FIGURES.
          const paise = figure && 'paise' in figure ? figure.paise : 0;
          return (
            <div key={title} role="group" aria-label={title} className="grid">
              <StatTile
                label={big.label}
                value={formatRupees(paise)}
                tone={title === 'Still owed' && paise > 0 ? 'warn' : 'neutral'}
              >
                <dl className="mt-2 grid gap-1 border-t pt-2 text-small">
                  {title === 'Billed' && <Line label="Invoices">{summary.patientInvoiceCount}</Line>}
                  <Lines lines={lines.filter(({ label }) => label !== big.said)} />
                </dl>
                {after && (
                  <>
                    <p className="mt-2 text-tiny font-semibold text-muted">Kept apart</p>
                    <dl className="mt-1 grid gap-1 text-small">
                      <Lines lines={after} />
                    </dl>
                  </>
                )}
              </StatTile>
            </div>
          );
        })}
      </div>
    </div>
  );
}

/**
 * The label is the React key, so labels must be unique within one list.
 */
const Lines = ({ lines }: { lines: readonly SummaryLine[] }) =>
  lines.map(line => (
    <Line key={line.label} label={line.label}>
      {lineAmount(line)}
    </Line>
  ));

/**
 * `paise` comes without its direction, which `sign` adds: 5000 with a sign of -1 is shown as
 * -5000. A line without a sign goes through moneyCell instead.
 */
const lineAmount = ({ paise, sign }: SummaryLine): ReactNode =>
  sign ? <Amount signed paise={sign * paise} format={formatRupees} /> : moneyCell(paise);

/**
 * Renders a term and its value, so it belongs inside a `dl`.
 */
const Line = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex items-baseline justify-between gap-2">
    <dt className="text-muted">{label}</dt>
    <dd className="tabular-nums">{children}</dd>
  </div>
);
