import { dayNumber as dayNumberOf, PATIENT_INVOICE_NUMBER } from '@orvane/domain';
import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';

type InvoiceOpen = {
  /** The accessible name of the link, such as "Open invoice R1-081126-1432-007". */
  name: string;
  onOpen: () => void;
};

type PatientInvoiceRefProps = {
  number: string;
  /** The invoice's short number, such as "R1-007". If it is left out, it is taken from `number`. */
  dayNumber?: string | undefined;
  open?: InvoiceOpen | undefined;
  className?: string;
};

/** Shows an invoice's short number, such as "R1-007". Screen readers and the tooltip also give the full number. */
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

/**
 * Returns the short number that people read aloud and type, such as "R1-007". Old invoice numbers have another format and no
 * short number.
 */
export const shortNumber = (number: string) => (PATIENT_INVOICE_NUMBER.test(number) ? dayNumberOf(number) : undefined);

/** The second line of a list row: the invoice number, followed by other details. */
export function numbered(number: string, dayNumber: string | undefined, rest: string | null): ReactNode {
  const more = rest ? ` · ${rest}` : '';
  return (
    <span title={number + more}>
      <PatientInvoiceRef number={number} dayNumber={dayNumber} className="font-normal" />
      {more}
    </span>
  );
}

/** Returns the link to an invoice, or undefined if the user may not open invoices. The number is then shown as plain text. */
export function invoiceLink(
  shell: Partial<Pick<ShellLink, 'openTarget' | 'canOpenTarget'>> | undefined,
  { id, number }: { id: string; number: string },
): InvoiceOpen | undefined {
  if (!shell?.openTarget || shell.canOpenTarget?.('patient-invoice') === false) return undefined;
  return { name: `Open invoice ${number}`, onOpen: () => shell.openTarget?.({ kind: 'patient-invoice', id, number }) };
}
