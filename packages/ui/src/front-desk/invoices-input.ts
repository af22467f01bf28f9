// The properties of the Invoices screen, shared by its two lists.
import type { Bridge } from '@orvane/requests';
import type { ReactNode } from 'react';
import type { CounterLink, OpenTarget, ShellLink } from '../menu/shell-link.ts';
import type { DocumentsBridge } from '../printing/use-patient-invoice-documents.tsx';

export type InvoicesInput = {
  api: Bridge;
  permissions: readonly string[];
  staffId: string;
  shell: ShellLink | CounterLink;
  now?: () => Date;
  /** Renders the totals of a day, such as its sales. Undefined for users who aren't allowed to see them. */
  summary?: ((day: string) => ReactNode) | undefined;
  /** The invoice to open. A new object opens it again, even with the same id. */
  openPatientInvoice?: Extract<OpenTarget, { kind: 'patient-invoice' }> | undefined;
  /** The functions for printing and sending invoices. Undefined for users who may not do that. */
  documents?: DocumentsBridge | undefined;
};
