/*
 * Frames one list of the invoicing settings as a section with a heading, a hint and a row for its
 * actions. The list comes in as `children`, and the actions it registers through the provider are
 * drawn in the heading row instead of inside the list.
 */
import { Surface } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { PageActionsProvider, usePageActions } from '../../look/page-slots.tsx';

/**
 * Each key is both the heading on screen and the way to its hint, so rewording a key renames the
 * section too.
 */
const HINT = {
  Channels: 'How a patient comes. Reception picks one on every invoice; its service charge is added to the invoice.',
  'Payment modes': 'How patients and clients pay. The day book and cash count use these.',
  'Tax rate': 'Added to every new invoice.',
  'Discount reasons': 'Why a discount was given, chosen on every discount.',
  Tags: 'Words put on an invoice, to find it again or count it in reports.',
  'Expense categories': 'What a voucher paying money out is filed under.',
  'Income categories': 'Money in that isn’t a patient or client paying.',
  'Vendor categories': 'What kind of vendor. Outlab and supplier are built in.',
};

export type PanelTitle = keyof typeof HINT;

/** One part of the invoicing settings, such as "Payment modes". The "Add" button of its list appears beside the title. */
export function ListPanel({ title, children }: { title: PanelTitle; children: ReactNode }) {
  // `holder` and `node` must come from the same call, as one marks the place for what is sent to
  // the other.
  const { holder, node } = usePageActions();
  return (
    <Surface as="section" tone="paper" aria-label={title} className="mb-3 grid break-inside-avoid gap-3 p-4">
      <div>
        <div className="flex min-h-7 flex-wrap items-center gap-2">
          <h2 className="text-lead font-semibold">{title}</h2>
          <div role="group" aria-label={`${title} actions`} className="ml-auto">
            {holder}
          </div>
        </div>
        <p className="text-small text-muted">{HINT[title]}</p>
      </div>
      <PageActionsProvider value={node}>{children}</PageActionsProvider>
    </Surface>
  );
}
