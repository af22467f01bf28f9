/*
 * Presents one vendor's account in two shapes, a compact record card and a summary for the side
 * column, and adds the footer with the next steps on that account. Nothing here reads or saves
 * data: the balance, status and contact details come in as props, and clicks go out through
 * callbacks. Both shapes share one helper for the last invoice text.
 */
import type { VendorBalance } from '@orvane/contracts';
import { Button, MainActions, mainButton, RecordCard } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatDay } from '../../words/time-text.ts';
import { owed } from '../owed-text.ts';
import { SideFacts, SideFigure } from '../side-column.tsx';

/**
 * Returns the falsy day itself if there is no last invoice, so that each caller picks its own
 * fallback. The card writes "No invoice yet", while the summary passes the value on as its note.
 */
const lastInvoice = ({ lastInvoiceDay }: VendorBalance) => lastInvoiceDay && `Last invoice ${formatDay(lastInvoiceDay)}`;

export function VendorCard({ vendor, actions }: { vendor: VendorBalance; actions?: ReactNode }) {
  const { name, categoryName, contactPerson, phone, retired, owedPaise } = vendor;
  return (
    <RecordCard
      label="Vendor card"
      title={name}
      aside={categoryName}
      line={joinWithDots(contactPerson, phone, lastInvoice(vendor) || 'No invoice yet', retired && 'Retired')}
      facts={[{ label: 'Lab owes', value: owed(owedPaise) }]}
      actions={actions}
    />
  );
}

/** Shows what the lab owes a vendor and the vendor's contact details, next to the ledger. */
export function VendorSummary({ vendor }: { vendor: VendorBalance }) {
  // The sign of `owedPaise` picks the label, and the figure is shown without it: -50000 becomes
  // "Paid ahead" with the amount for 50000, while 0 still reads "Lab owes them".
  const { owedPaise, categoryName, retired, contactPerson, phone, email } = vendor;
  return (
    <div role="group" aria-label="Vendor summary" className="grid gap-4">
      <SideFigure
        label={owedPaise < 0 ? 'Paid ahead' : 'Lab owes them'}
        value={formatRupees(Math.abs(owedPaise))}
        note={lastInvoice(vendor)}
      />
      <SideFacts
        label="About"
        facts={[
          { term: 'Category', value: categoryName },
          { term: 'Status', value: retired && 'Retired' },
        ]}
      />
      <SideFacts
        label="Contact"
        facts={[
          { term: 'Contact person', value: contactPerson },
          { term: 'Phone', value: phone },
          { term: 'Email', value: email },
        ]}
      />
    </div>
  );
}

type StepsProps = {
  /** Whether the vendor is retired. The user can't record invoices from a retired vendor. */
  retired: boolean | undefined;
  /**
   * Blocks the invoice button for a vendor in use. Retirement blocks it by itself, whatever this
   * says.
   */
  disabled: boolean;
  onInvoice: () => void;
  /** Opens the day book, where payments are entered. */
  onDayBook: (() => void) | undefined;
};

/**
 * `w-0 min-w-full` lets the note fill the footer without widening it, so that a long sentence
 * wraps.
 */
const stepsNote = 'mb-2 w-0 min-w-full text-small text-muted';

/**
 * Retirement is checked first, so a retired vendor gets the hint about restoring and not the one
 * about payments.
 */
export const VendorButtons = ({ retired, disabled, onInvoice, onDayBook }: StepsProps) => (
  <div className="border-t bg-paper p-3">
    {retired ? (
      <p className={stepsNote}>Retired. To pay them or enter an invoice, restore them first.</p>
    ) : (
      onDayBook && (
        <p className={stepsNote}>
          To pay them, add an expense paid to their name in the{' '}
          <Button variant="text" size="xs" className="-mx-1" onClick={onDayBook}>
            Day book ›
          </Button>
        </p>
      )
    )}
    <MainActions layout="column">
      <Button className={mainButton} disabled={disabled || retired} onClick={onInvoice}>
        Invoice received
      </Button>
    </MainActions>
  </div>
);
