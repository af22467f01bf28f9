import { Notice, type RowMenuItem } from '@orvane/ui-kit';
import { type ReactNode, useEffect, useState } from 'react';
import type { Bridge, PrintedDocument } from '../../../../src/shared/index.ts';
import { PrintedQuestion } from '../laboratory/report/printed-question.tsx';
import { SendDialog } from '../laboratory/report/send-dialog.tsx';
import { useAttempt } from '../saving/use-attempt.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { type Paper, usePaper } from './paper-choice.tsx';
import type { BegunPrint } from './use-begun-prints.ts';

/** What an invoice goes out through. */
export type DocumentsBridge = Pick<
  Bridge,
  'printPatientInvoice' | 'savePatientInvoice' | 'sendPatientInvoice' | 'confirmSent' | 'confirmPrinted'
> &
  Partial<Pick<Bridge, 'letterheadSpace' | 'setLetterheadSpace'>>;

const refuse = () => Promise.reject(new Error('FORBIDDEN'));

/** For people who may not print or send invoices. */
export const NO_DOCUMENTS: DocumentsBridge = {
  printPatientInvoice: refuse,
  savePatientInvoice: refuse,
  sendPatientInvoice: refuse,
  confirmSent: refuse,
  confirmPrinted: refuse,
};

export const PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to do that. Ask your administrator.',
  PATIENT_NOT_HELD: 'This patient is not on this computer yet, so the invoice cannot be made. Wait for the next sync.',
  PDF_UNAVAILABLE: 'PDFs cannot be made on this computer: the app’s PDF files are missing. Reinstall the app.',
  PRINT_FAILED: 'The invoice could not be printed or opened. Try Save as PDF and print the file.',
};

const PRINTED = 'Printed the invoice.';

export type PatientInvoiceDocuments = {
  /** Every way out; empty while a question about one of them stands. */
  items: readonly RowMenuItem[];
  /** Those that make a file. */
  sendItems: readonly RowMenuItem[];
  /** What a print or send asks or said, for the page's body. */
  panel: ReactNode;
  paper: Paper | undefined;
};

type DocumentsProps = {
  api: DocumentsBridge;
  patientInvoiceId: string;
  number: string;
  /** The patient's. */
  phone: string | null;
  begun?: BegunPrint | undefined;
  /** The question about that one takes the keyboard: the person came to the invoice to work on it. */
  takesFocus?: boolean;
};

/** The ways in which an invoice reaches the patient, each recorded only once it is known to have happened. */
export function usePatientInvoiceDocuments(props: DocumentsProps): PatientInvoiceDocuments {
  const { api, patientInvoiceId, number, phone, begun, takesFocus = true } = props;
  const { busy, problem, run, setProblem } = useAttempt(PROBLEMS);
  const [message, setMessage] = useState<string | null>(null);
  /** A print that the computer's PDF viewer took, until the person says whether it printed. */
  const [inViewer, setInViewer] = useState<PrintedDocument['opened']>();
  const [sending, setSending] = useState(false);
  const paper = usePaper(api);

  const follow = (printing: () => Promise<PrintedDocument>) =>
    run(undefined, async () => {
      setMessage(null);
      const { outcome, opened } = await printing();
      if (opened) setInViewer(opened);
      else setMessage(outcome === 'printed' ? PRINTED : 'Printing was cancelled. Nothing was recorded.');
    });
  useEffect(() => {
    if (begun) follow(() => begun.outcome);
  }, [begun]);
  // Only what was drawn is known: the invoice may have been left before.
  const isTold = message !== null || problem !== null;
  useEffect(() => {
    if (isTold) begun?.onSettled();
  }, [begun, isTold]);

  const save = () =>
    run(undefined, async () => {
      setMessage(null);
      const { saved } = await api.savePatientInvoice(patientInvoiceId);
      setMessage(saved ? 'Saved the invoice.' : 'Not saved. Nothing was recorded.');
    });

  function send() {
    setMessage(null);
    setProblem(null);
    setSending(true);
  }

  const what = `invoice ${number}`;
  const question = inViewer ? (
    <PrintedQuestion
      what={what}
      onPrinted={async () => {
        await api.confirmPrinted(inViewer);
        setInViewer(undefined);
        setMessage(PRINTED);
      }}
      onNotPrinted={() => {
        setInViewer(undefined);
        setMessage('Not printed. Nothing was recorded.');
      }}
      takesFocus={takesFocus || !begun}
    />
  ) : (
    sending && (
      <SendDialog
        phone={phone}
        what={what}
        onSend={to => api.sendPatientInvoice(patientInvoiceId, to)}
        onSent={async opened => {
          await api.confirmSent(opened);
          setSending(false);
          setMessage('Recorded the invoice as sent on WhatsApp.');
        }}
        onClose={() => setSending(false)}
      />
    )
  );
  const item = (label: string, onSelect: () => void): RowMenuItem => ({ label, onSelect, disabled: busy });

  return {
    items: question
      ? []
      : [
          item('Print invoice', () => follow(() => api.printPatientInvoice(patientInvoiceId))),
          item('Save invoice as PDF', save),
          item('Send invoice on WhatsApp', send),
        ],
    sendItems: question ? [] : [item('As PDF', save), item('On WhatsApp', send)],
    panel: question || <Outcome message={message} problem={problem} />,
    paper,
  };
}

function Outcome({ message, problem }: { message: string | null; problem: string | null }) {
  if (problem !== null) return <Notice tone="problem">{problem}</Notice>;
  return (
    message !== null && (
      <p role="status" className="font-semibold">
        {message}
      </p>
    )
  );
}
