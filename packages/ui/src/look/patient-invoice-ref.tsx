import { dayNumber as dayNumberOf, PATIENT_INVOICE_NUMBER } from '@orvane/domain';
import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';

type InvoiceOpen = {
  /** "Open invoice R1-081126-1432-007" */
  name: string;
  onOpen: () => void;
};

type PatientInvoiceRefProps = {
  number: string;
  /** Where the caller has it already. */
  dayNumber?: string | undefined;
  open?: InvoiceOpen | undefined;
  className?: string;
};

/** An invoice as people say it, by its short day number; the long one shows on hover and is found by reading and searching. */
export function PatientInvoiceRef({ number, dayNumber, open, className = 'font-bold' }: PatientInvoiceRefProps) {
  const short = dayNumber ?? shortNumber(number);
  const look = classes('font-mono whitespace-nowrap tabular-nums', className);
  const words = short ? (
    <>
      {short}
      <span className="sr-only"> {number}</span>
    </>
  ) : (
    number
  );
  if (!open) {
    return (
      <span title={short && number} className={look}>
        {words}
      </span>
    );
  }
  return (
    <button
      type="button"
      aria-label={open.name}
      title={short ? `${open.name} (${number})` : open.name}
      onClick={open.onOpen}
      className={classes(look, 'text-accent underline-offset-3 hover:underline')}
    >
      {words}
    </button>
  );
}

/** Old numbers are in another form, and have no short one. */
export const shortNumber = (number: string) => (PATIENT_INVOICE_NUMBER.test(number) ? dayNumberOf(number) : undefined);

/** The second line of a list's row: the invoice, then the rest. */
export function numbered(number: string, dayNumber: string | undefined, rest: string | null): ReactNode {
  const more = rest ? ` · ${rest}` : '';
  return (
    <span title={number + more}>
      <PatientInvoiceRef number={number} dayNumber={dayNumber} className="font-normal" />
      {more}
    </span>
  );
}

/** Makes a reference a link for whoever may open invoices; a reference without one is plain text. */
export function invoiceLink(
  shell: Partial<Pick<ShellLink, 'openTarget' | 'canOpenTarget'>> | undefined,
  { id, number }: { id: string; number: string },
): InvoiceOpen | undefined {
  if (!shell?.openTarget || shell.canOpenTarget?.('patient-invoice') === false) return undefined;
  return { name: `Open invoice ${number}`, onOpen: () => shell.openTarget?.({ kind: 'patient-invoice', id, number }) };
}
