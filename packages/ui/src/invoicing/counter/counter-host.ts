// What a counter is given by the screen that holds it.
import type { Bridge } from '@orvane/requests';
import type { PickedPatient, ShellLink } from '../../frame/shell-link.ts';
import type { CounterSummary } from './drafts.ts';

/** What a save was made for, beside saving. */
export type SavedOptions = { print?: true };

export type CounterHost = {
  api: Pick<
    Bridge,
    | 'invoicingSetup'
    | 'counterLimits'
    | 'quotePatientInvoice'
    | 'placePatientInvoice'
    | 'findItems'
    | 'listPatients'
    | 'registerPatient'
    | 'listPatientInvoices'
  >;
  canRegister: boolean;
  canPay: boolean;
  /** "Save and print" is offered. */
  canPrint?: boolean;
  shell?: Pick<ShellLink, 'reportDraft' | 'statusChanged' | 'onSynced'> | undefined;
  onSummary: (summary: CounterSummary) => void;
  /** Gets the new invoice's id; the host takes the counter away, and may read the invoice before. */
  onSaved: (patientInvoiceId: string, options: SavedOptions) => void | Promise<void>;
  /** Nothing came of a save, and the counter says why: the person may have gone on by now. */
  onNotSaved: () => void;
  /** Puts the keyboard into the list where the other invoices stand; Esc does it. */
  onLeaveToList?: () => void;
  /** For whom the invoice was begun. */
  startPatient?: PickedPatient | undefined;
};
