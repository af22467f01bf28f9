/*
 * Supplies the parts of an invoice's side column: the words for its state, a styled heading, and
 * its test codes grouped by progress.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import { orderStageText } from '../lab-text.ts';
import { SidePart } from './pane-columns.tsx';
import { groupTestCodesByProgress } from './where-tests-are.ts';

/**
 * Cancellation takes precedence over the stage, so a cancelled invoice reads "Cancelled" however
 * far its lab work got.
 */
export const invoiceState = ({ cancelled, stage }: WorkInvoiceLine): string => (cancelled ? 'Cancelled' : orderStageText(stage));

/** The heading of the side column. */
export const Headline = ({ children, look = '' }: { children: string; look?: string }) => (
  <p className={`font-title text-title font-bold ${look}`}>{children}</p>
);

/** Shows the invoice's tests, grouped by their progress, such as "CBC, HB to collect". */
export function TestsByStatus({ line }: { line: WorkInvoiceLine }) {
  const places = groupTestCodesByProgress(line);
  // Without this check, an invoice with no groups would show the title "Tests" above an empty
  // list.
  if (places.length === 0) return null;
  return (
    <SidePart title="Tests">
      <ul className="grid gap-1">
        {places.map(({ words, codes }) => (
          <li key={words} className="wrap-anywhere">
            <b className="font-semibold">{codes.join(', ')}</b> {words}
          </li>
        ))}
      </ul>
    </SidePart>
  );
}
