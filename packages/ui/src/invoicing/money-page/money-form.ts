import type { PatientInvoiceView } from '@orvane/application';
import type { ReactNode, RefObject } from 'react';
import type { PatientInvoiceDocuments } from '../../printing/use-patient-invoice-documents.tsx';
import type { InvoiceMoney } from './invoice-money.ts';
import type { HistoryLine } from './money-history.ts';

/** What changes an invoice's money, each in its own dialog. */
export type MoneyStep = 'pay' | 'refund' | 'cancel';

/** What both forms of an invoice's money show, the page and the column. */
export type MoneyFormProps = {
  view: PatientInvoiceView;
  money: InvoiceMoney;
  history: readonly HistoryLine[];
  /** Null for who may not print, and for a patient that is not held here. */
  documents: PatientInvoiceDocuments | null;
  begin: (step: MoneyStep) => void;
  /** The invoice's flags, and what a print or send asks or said. */
  above: ReactNode;
  /** Why the last reading failed. */
  problem: string | null;
  cancelling: boolean;
  /** Takes the focus when a step has left it nowhere. */
  place: RefObject<HTMLDivElement | null>;
};

/** The steps that are rarely taken. */
export const moreSteps = ({ money, begin }: Pick<MoneyFormProps, 'money' | 'begin'>) => [
  ...(money.canRefund && !money.refundFirst ? [{ label: 'Refund', onSelect: () => begin('refund') }] : []),
  ...(money.canCancel ? [{ label: 'Cancel invoice', danger: true, onSelect: () => begin('cancel') }] : []),
];
