import type { PatientInvoiceView } from '@orvane/application';
import type { ReactNode, RefObject } from 'react';
import type { PatientInvoiceDocuments } from '../../printing/use-patient-invoice-documents.tsx';
import type { InvoiceMoney } from './invoice-money.ts';
import type { HistoryLine } from './money-history.ts';

/** The actions that change an invoice's money. Each has a dialog. */
export type MoneyStep = 'pay' | 'refund' | 'cancel';

/** The properties for showing an invoice's totals and payments, either on a whole page or in a narrow column beside its tests. */
export type MoneyFormProps = {
  view: PatientInvoiceView;
  money: InvoiceMoney;
  history: readonly HistoryLine[];
  /** Printing and sending the invoice. Null if the user may not do this, or if the patient's record isn't on this computer. */
  documents: PatientInvoiceDocuments | null;
  begin: (step: MoneyStep) => void;
  /** Content above the amounts: flags (warnings about the invoice), and questions or messages about printing and sending. */
  above: ReactNode;
  /** The error message if the invoice could not be reloaded. */
  problem: string | null;
  cancelling: boolean;
  /** This element gets the focus if the focus was lost because a dialog closed or a button was disabled. */
  place: RefObject<HTMLDivElement | null>;
};

/** The actions that are rarely needed, for the "More actions" menu. */
export const rareMoneyActions = ({ money, begin }: Pick<MoneyFormProps, 'money' | 'begin'>) => [
  ...(money.canRefund && !money.refundFirst ? [{ label: 'Refund', onSelect: () => begin('refund') }] : []),
  ...(money.canCancel ? [{ label: 'Cancel invoice', danger: true, onSelect: () => begin('cancel') }] : []),
];
