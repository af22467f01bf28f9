import type { Bridge, PrintedDocument } from '@orvane/requests';
import { Notice, type RowMenuItem } from '@orvane/ui-kit';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { useDoneMessage } from '../reading/use-done-message.ts';
import { useAttempt } from '../saving/use-attempt.ts';
import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useOngoingInvoiceDeliveries } from './invoices-out.tsx';
import { type Paper, usePaper } from './paper-choice.tsx';
import { PrintedQuestion } from './printed-question.tsx';
import { SendDialog } from './send-dialog.tsx';

export type DocumentsBridge = Pick<
  Bridge,
  'printPatientInvoice' | 'savePatientInvoice' | 'sendPatientInvoice' | 'confirmSent' | 'confirmPrinted'
> &
  Partial<Pick<Bridge, 'letterheadSpace' | 'setLetterheadSpace'>>;

const refuse = () => Promise.reject(new Error('FORBIDDEN'));

/** Refuses every request. For users who may not print or send invoices. */
export const NO_DOCUMENTS: DocumentsBridge = {
  printPatientInvoice: refuse,
  savePatientInvoice: refuse,
  sendPatientInvoice: refuse,
  confirmSent: refuse,
  confirmPrinted: refuse,
};

/** `save` is the menu path for saving the invoice as a PDF. */
const problemsWith = (save: string): RefusalWords => ({
  FORBIDDEN: 'You don’t have permission to do that. Ask your administrator.',
  PATIENT_NOT_HELD: 'This patient is not on this computer yet, so the invoice cannot be made. Wait for the next sync.',
  PDF_UNAVAILABLE: 'PDFs cannot be made on this computer: the app’s PDF files are missing. Reinstall the app.',
  PRINT_FAILED: `The invoice could not be printed or opened. Choose ${save} and print the file.`,
});

const PROBLEMS = {
  page: problemsWith('Invoice › Save invoice as PDF'),
  column: problemsWith('Send invoice › As PDF'),
};

const PRINTED = 'Printed the invoice.';
/**
 * Follows each message that something wasn't printed or saved as a PDF. After "Save and print", users could otherwise believe that
 * the invoice wasn't saved, and bill the patient again.
 */
const IS_SAVED = 'The invoice itself is saved.';

type Opened = NonNullable<PrintedDocument['opened']>;

export type PatientInvoiceDocuments = {
  /** Menu items for printing, saving and sending. Empty while the user is asked whether an invoice was printed or sent. */
  items: readonly RowMenuItem[];
  /** The menu items that save or send the invoice as a file. */
  sendItems: readonly RowMenuItem[];
  /** The current question or message about printing or sending, to be shown on the page. */
  panel: ReactNode;
  paper: Paper | undefined;
  /** Whether the invoice is being printed or saved as a PDF. The user can't change the letterhead setting during that time. */
  isMaking: boolean;
};

type DocumentsProps = {
  /**
   * Whether the invoice fills the page or a side column. The menus differ, so error messages name a different menu item, such as
   * "Send invoice › As PDF".
   */
  layout: keyof typeof PROBLEMS;
  api: DocumentsBridge;
  patientInvoiceId: string;
  number: string;
  phone: string | null;
  /**
   * Whether the question "Did it print?" gets the focus when the invoice opens. It appears if the outcome of an earlier print
   * isn't known yet.
   */
  takesFocus?: boolean;
};

/** Manages printing, saving and sending an invoice. An action is recorded only after it has succeeded. */
export function usePatientInvoiceDocuments(props: DocumentsProps): PatientInvoiceDocuments {
  const { layout, api, patientInvoiceId, number, phone, takesFocus = true } = props;
  const [message, setMessage] = useDoneMessage();
  const problemText = (error: unknown) => `${problemOf(error, PROBLEMS[layout])} ${IS_SAVED}`;
  const { busy, problem, run, setProblem } = useAttempt(problemText);
  const [isSendAsked, setSendAsked] = useState(false);
  const paper = usePaper(api);

  const out = useOngoingInvoiceDeliveries();
  const begun = out.printOf(patientInvoiceId);
  const [before] = useState(begun);
  /** The print whose outcome is unknown, until the user says whether the invoice was printed. */
  const [asked, setAsked] = useState<{ print: typeof begun; opened: Opened; isInViewer: boolean }>();
  function end(words: string) {
    begun?.onSettled();
    setMessage(words);
  }
  const showOutcome = useEffectEvent((print: NonNullable<typeof begun>, { outcome, opened }: PrintedDocument) => {
    if (opened) setAsked({ print, opened, isInViewer: outcome === 'opened' });
    else end(outcome === 'printed' ? PRINTED : `Printing was cancelled. ${IS_SAVED}`);
  });
  const showRefusal = useEffectEvent((print: NonNullable<typeof begun>, error: unknown) => {
    print.onSettled();
    setProblem(problemText(error));
  });
  useEffect(() => {
    if (!begun) return;
    let isOpen = true;
    begun.outcome.then(
      outcome => isOpen && showOutcome(begun, outcome),
      error => isOpen && showRefusal(begun, error),
    );
    return () => {
      isOpen = false;
    };
  }, [begun]);

  function print() {
    setMessage(null);
    setProblem(null);
    out.print(api, patientInvoiceId);
  }

  const save = () =>
    run(async () => {
      setMessage(null);
      const { saved } = await api.savePatientInvoice(patientInvoiceId);
      setMessage(saved ? 'Saved the invoice.' : `No PDF was saved. ${IS_SAVED}`);
    });

  const chat = out.chatOf(patientInvoiceId);
  function send() {
    setMessage(null);
    setProblem(null);
    setSendAsked(true);
  }
  function endChat() {
    out.keepChat(patientInvoiceId, null);
    setSendAsked(false);
  }

  const what = `invoice ${number}`;
  const question =
    begun && asked?.print === begun ? (
      <PrintedQuestion
        what={what}
        isInViewer={asked.isInViewer}
        onPrinted={async () => {
          await api.confirmPrinted(asked.opened);
          end(PRINTED);
        }}
        onNotPrinted={() => end(`Not printed. ${IS_SAVED}`)}
        takesFocus={takesFocus || begun !== before}
      />
    ) : (
      (isSendAsked || chat) && (
        <SendDialog
          phone={phone}
          what={what}
          before={chat}
          onSend={async to => {
            const opened = await api.sendPatientInvoice(patientInvoiceId, to);
            out.keepChat(patientInvoiceId, opened);
            return opened;
          }}
          onSent={async opened => {
            await api.confirmSent(opened);
            endChat();
            setMessage('Recorded the invoice as sent on WhatsApp.');
          }}
          onClose={endChat}
        />
      )
    );
  const isMaking = busy || begun !== undefined;
  const item = (label: string, onSelect: () => void): RowMenuItem => ({ label, onSelect, disabled: isMaking });

  return {
    items: question
      ? []
      : [item('Print invoice', print), item('Save invoice as PDF', save), item('Send invoice on WhatsApp', send)],
    sendItems: question ? [] : [item('As PDF', save), item('On WhatsApp', send)],
    panel: question || <Outcome message={message} problem={problem} />,
    paper,
    isMaking,
  };
}

function Outcome({ message, problem }: { message: string | null; problem: string | null }) {
  if (problem !== null) return <Notice tone="problem">{problem}</Notice>;
  return (
    message && (
      <p role="status" className="font-semibold">
        {message}
      </p>
    )
  );
}
