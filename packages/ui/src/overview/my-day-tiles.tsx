/*
 * Draws a row for each of the user's own figures that is present in the loaded data, and formats
 * the collected money by payment mode. A figure that is left out of the data gets no row, while a
 * figure of 0 does.
 */
import type { MyDay } from '@orvane/application';
import { ownValue } from '@orvane/domain';
import { count } from '../words/count.ts';
import { formatRupees } from '../words/money-text.ts';
import { FigureRow, StatSection } from './block.tsx';
import type { BlockState } from './use-block.ts';

/** The user's own figures for today. Shows nothing if there are none. */
export function MyDayTiles({ block }: { block: BlockState<MyDay> }) {
  // Only loaded data without any keys hides the section. While `data` is null the section is still
  // drawn, and it receives the block with its loading or error state.
  if (block.data && Object.keys(block.data).length === 0) return null;
  // The plain counts are compared with undefined because a simple truth test would drop a 0. The
  // two money figures are objects, so they pass a truth test even at 0 paise.
  return (
    <StatSection title="Your day" block={block} from="computer">
      {({ patientInvoicesMade, stillOwed, collected, reportsHandedOver, resultsEntered }) => (
        <>
          {patientInvoicesMade !== undefined && <FigureRow label="Invoices made" value={String(patientInvoicesMade)} />}
          {stillOwed && (
            <FigureRow
              label="Still owed"
              value={formatRupees(stillOwed.paise)}
              detail={count(stillOwed.patientInvoices, 'invoice', 'invoices')}
            />
          )}
          {collected && (
            <FigureRow label="Collected" value={formatRupees(collected.paise)} detail={modesText(collected.byMode)} />
          )}
          {reportsHandedOver !== undefined && <FigureRow label="Reports handed over" value={String(reportsHandedOver)} />}
          {resultsEntered !== undefined && <FigureRow label="Results entered" value={String(resultsEntered)} />}
        </>
      )}
    </StatSection>
  );
}

/**
 * The keys must be lower case, because `modesText` lowers the code before it looks it up. "UPI"
 * and "upi" both give "UPI", and a code that isn't listed is shown as it came.
 */
const MODE_NAMES: Readonly<Record<string, string>> = { cash: 'Cash', upi: 'UPI', card: 'Card' };

/** Formats amounts by payment mode, such as "Cash ₹500 · UPI ₹250". Returns an empty text if all are zero. */
export const modesText = (byMode: Readonly<Record<string, number>>): string =>
  Object.entries(byMode)
    .filter(([, paise]) => paise !== 0)
    .map(([code, paise]) => `${ownValue(MODE_NAMES, code.toLowerCase()) ?? code} ${formatRupees(paise)}`)
    .join(' · ');
