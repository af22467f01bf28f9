// The properties that the list of invoices passes to the form of a new invoice.
import type { Bridge } from '@orvane/requests';
import type { PickedPatient, ShellLink } from '../../menu/shell-link.ts';
import type { CounterSummary } from './drafts.ts';

export type SavedOptions = { print?: true };

export type CounterHost = {
  api: Pick<
    Bridge,
    | 'invoicingSetup'
    | 'counterLimits'
    | 'completeFrom'
    | 'quotePatientInvoice'
    | 'placePatientInvoice'
    | 'findItems'
    | 'listPatients'
    | 'registerPatient'
    | 'listPatientInvoices'
    | 'patientRecord'
  >;
  canRegister: boolean;
  canPay: boolean;
  /** Whether to show the button "Save and print". */
  canPrint?: boolean;
  shell?: Pick<ShellLink, 'reportDraft' | 'statusChanged' | 'onSynced'> | undefined;
  onSummary: (summary: CounterSummary) => void;
  /**
   * The list of invoices removes the form, but may load the saved invoice first. The returned promise resolves when the form is
   * removed.
   */
  onSaved: (patientInvoiceId: string, options: SavedOptions) => void | Promise<void>;
  /**
   * Called if saving failed. If the user has already left the form, the caller must open it again, because the form shows the
   * reason.
   */
  onNotSaved: () => void;
  /** Moves the focus to the list of invoices when Esc is pressed. */
  onLeaveToList?: () => void;
  /** The patient for whom the invoice was started. */
  startPatient?: PickedPatient | undefined;
};
