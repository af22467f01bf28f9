/*
 * Fills two slots of the page with the sales totals: tiles for the main figures, and a side note
 * that splits the collected amount by payment mode. Both come from the one `total` that the caller
 * loads. Without it the tiles fall back to zero, but the note is left out, because it would
 * otherwise say that nothing was collected before this is known.
 */
import type { SalesFigures } from '@orvane/contracts';
import { collectedPaise } from '@orvane/templates/table';
import type { ReactNode } from 'react';
import { InSide, InTiles } from '../../../look/page-slots.tsx';
import { formatRupees } from '../../../words/money-text.ts';
import { FigureTiles } from '../../side-column.tsx';
import { ReportNote } from '../report-note.tsx';

/** Total figures of all invoices in the selected days; ₹0 while loading. */
export function SalesTiles({ total }: { total: SalesFigures | null }) {
  // The defaults let the tiles render without a total. `collectedPaise` takes the whole object
  // instead, so "Collected" needs its own check below.
  const { netPaise = 0, grossPaise = 0, discountPaise = 0, refundedPaise = 0, outstandingPaise = 0 } = total ?? {};
  return (
    <>
      <InTiles>
        <FigureTiles
          label="Sales figures"
          figures={[
            { label: 'Net sales', value: formatRupees(netPaise), detail: `${formatRupees(grossPaise)} before discounts` },
            { label: 'Discounts', value: formatRupees(discountPaise) },
            {
              label: 'Collected',
              value: formatRupees(total ? collectedPaise(total) : 0),
              detail: `${formatRupees(refundedPaise)} refunded`,
            },
            { label: 'Unpaid', value: formatRupees(outstandingPaise), tone: outstandingPaise > 0 ? 'warn' : 'neutral' },
          ]}
        />
      </InTiles>
      {total && (
        <InSide part="figures">
          <ReportNote title="Collected by mode">{collectedByMode(Object.entries(total.collectedByMode))}</ReportNote>
        </InSide>
      )}
    </>
  );
}

/**
 * Lists one amount per mode, with the mode's code as its label. The codes are the keys of an
 * object, so they are unique and can serve as React keys.
 */
function collectedByMode(modes: readonly [string, number][]): ReactNode {
  if (modes.length === 0) return 'Nothing collected in these days.';
  return (
    <dl className="grid gap-1 text-small">
      {modes.map(([code, paise]) => (
        <div key={code} className="flex justify-between gap-2">
          <dt className="text-muted">{code}</dt>
          <dd className="font-mono tabular-nums">{formatRupees(paise)}</dd>
        </div>
      ))}
    </dl>
  );
}
