// What the Invoices screen is given, whichever of its two lists it shows.
import type { Bridge } from '@orvane/requests';
import type { ReactNode } from 'react';
import type { CounterLink, OpenTarget, ShellLink } from '../frame/shell-link.ts';
import type { DocumentsBridge } from '../printing/use-patient-invoice-documents.tsx';

export type InvoicesInput = {
  api: Bridge;
  permissions: readonly string[];
  staffId: string;
  shell: ShellLink | CounterLink;
  now?: () => Date;
  /** The counter's figures of a lab day, for people who may see them. */
  summary?: ((day: string) => ReactNode) | undefined;
  /** An invoice to open; a new value each time that one is asked for. */
  openPatientInvoice?: Extract<OpenTarget, { kind: 'patient-invoice' }> | undefined;
  /** Only for people who may print and send invoices. */
  documents?: DocumentsBridge | undefined;
};
