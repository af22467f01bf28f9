import type { WorkInvoiceLine } from '@orvane/application';
import type { Bridge, PreparedReport, PrintedDocument, SentDocument } from '@orvane/requests';
import { ignoreKeysWhilePrinting } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { codeOf } from '../../words/refusal.ts';
import { OUT_OF_DATE, PROBLEMS, type ReportWay } from './report-words.ts';
import { useReportAndChosenTests } from './use-report-and-chosen-tests.ts';

type Opened = NonNullable<PrintedDocument['opened']>;

/** The question that is shown in place of the report until the user answers it. */
type ReportQuestion =
  | { kind: 'money owed'; way: ReportWay }
  | { kind: 'printed'; opened: Opened; isInViewer: boolean }
  | {
      kind: 'sent';
      reason: string | null;
      /** True once the WhatsApp chat was opened. */
      isOut: boolean;
    };

export type ReportToGive = {
  api: Pick<
    Bridge,
    'prepareReport' | 'printReport' | 'saveReport' | 'sendReport' | 'handOverReport' | 'confirmPrinted' | 'confirmSent'
  >;
  patientInvoiceId: string;
  /**
   * The invoice's current data, so that the report is reloaded after a change. Undefined for an earlier invoice of the patient.
   */
  line?: WorkInvoiceLine | undefined;
  /**
   * How the user wants to give the report. "whatsapp" and "in-person" start as soon as the report has loaded. The other ways wait
   * until the user presses a button or its key.
   */
  start: ReportWay;
  /** Called after the patient has received the report and this was recorded. `words` is a message for the user. */
  onDone: (words: string) => void;
};

const problemWords = (error: unknown) => problemOf(error, PROBLEMS);

export type GivingReport = ReturnType<typeof useGivingReport>;

/**
 * Gives an invoice's report to the patient. Asks for confirmation if money is still owed, then sends or prints the report and
 * records the outcome.
 */
export function useGivingReport({ api, patientInvoiceId, line, start, onDone }: ReportToGive) {
  const [question, ask] = useState<ReportQuestion | null>(null);
  const [message, setMessage] = useDoneMessage();
  const { busy, problem, run, setProblem } = useAttempt(PROBLEMS);
  const isFree = question === null && !busy;
  const prepared = useReportAndChosenTests({ api, patientInvoiceId, line, isFree, wordsOf: problemWords });
  const { report, chosen } = prepared;

  const isComplete = report !== null && isWhole(report, chosen);
  const [finished, setFinished] = useState(true);
  useEffect(() => {
    if (isComplete) setFinished(true);
  }, [isComplete]);
  const handsOver = isComplete && finished;
  /** True if the last action was a print that counts as handing over the report. */
  const [printed, setPrinted] = useState(false);

  const name = `the report of ${report?.dayNumber}`;
  const copy = `a copy of ${name}. It is not recorded as handed over.`;

  function choose(way: ReportWay) {
    if (!isFree || !report || chosen.length === 0) return;
    if (report.balanceDuePaise === 0) return take(way, null);
    ask({ kind: 'money owed', way });
    // The discount may be approved while the question is open. The report is loaded again after the question.
    if (report.waitingDiscountPaise > 0) prepared.readAgain();
  }

  function take(way: ReportWay, reason: string | null) {
    setMessage(null);
    setProblem(null);
    setPrinted(way === 'print' && handsOver);
    if (way === 'whatsapp') return ask({ kind: 'sent', reason, isOut: false });
    ask(null);
    run(() => send[way](reason), followRefusal);
  }

  const send = {
    async print(reason: string | null) {
      const { outcome, opened } = await ignoreKeysWhilePrinting(
        api.printReport(patientInvoiceId, [...chosen], reason, handsOver),
      );
      if (outcome === 'cancelled') setMessage('Printing was cancelled. Nothing was recorded.');
      else if (opened) ask({ kind: 'printed', opened, isInViewer: outcome === 'opened' });
      else if (outcome === 'opened') setMessage(`Opened ${copy}`);
      else if (outcome === 'unclear') setMessage(`If you didn’t save a file, check the printer for ${copy}`);
      else if (handsOver) onDone(`Printed ${name}.`);
      else setMessage(`Printed ${copy}`);
    },
    async save(reason: string | null) {
      const { saved } = await api.saveReport(patientInvoiceId, [...chosen], reason);
      if (saved) onDone(`Saved ${name}.`);
      else setMessage('Not saved. Nothing was recorded.');
    },
    async 'in-person'(reason: string | null) {
      await api.handOverReport(patientInvoiceId, [...chosen], reason);
      onDone(`Recorded ${name} as handed over.`);
    },
  };

  function followRefusal(error: unknown) {
    if (OUT_OF_DATE.has(codeOf(error))) prepared.readAgain();
  }

  useStart(report !== null, () => {
    if (start === 'whatsapp' || start === 'in-person') choose(start);
  });

  return {
    report,
    /** How messages name the report, such as "the report of R1-007". */
    name,
    chosen,
    setChosen: prepared.setChosen,
    /** True if every test of the invoice is on the report. */
    isComplete,
    handsOver,
    setFinished,
    busy,
    isFree,
    message,
    problem: problem ?? prepared.problem,
    choose,
    question,
    /** Names the answer that the user must still give, as in "The answer to “Did it print?”". Null if no answer is missing. */
    unanswered: unansweredOf(question, busy && printed),
    /**
     * True while the report is being printed or sent, and until the user has confirmed that this worked. The panel must stay open
     * during this time.
     */
    isOut: busy || question?.kind === 'printed' || (question?.kind === 'sent' && question.isOut),
    closeQuestion: () => ask(null),
    goAhead: take,
    async printed(opened: Opened) {
      await api.confirmPrinted(opened);
      ask(null);
      onDone(`Printed ${name}.`);
    },
    notPrinted() {
      ask(null);
      setMessage('Not printed. Nothing was recorded.');
    },
    async openChat(number: string, reason: string | null): Promise<SentDocument> {
      ask({ kind: 'sent', reason, isOut: true });
      try {
        return await api.sendReport(patientInvoiceId, [...chosen], number, reason);
      } catch (error) {
        ask({ kind: 'sent', reason, isOut: false });
        followRefusal(error);
        throw error;
      }
    },
    async sent(opened: SentDocument) {
      await api.confirmSent(opened);
      ask(null);
      onDone(`Recorded ${name} as sent on WhatsApp.`);
    },
  };
}

/**
 * Describes the answer that the user still has to give, or returns null. While the report is being printed, “Did it print?”
 * already counts as unanswered, because it is asked right afterwards.
 */
function unansweredOf(question: ReportQuestion | null, isPrinting: boolean): string | null {
  if (isPrinting || question?.kind === 'printed') return 'The answer to “Did it print?”';
  return question?.kind === 'sent' && question.isOut ? 'The answer to “Sent?”' : null;
}

const isWhole = ({ tests, pending }: PreparedReport, chosen: readonly string[]) =>
  tests.length > 0 && pending.length === 0 && chosen.length === tests.length;

/** Calls `begin` once, when the report has loaded for the first time. */
function useStart(isRead: boolean, begin: () => void) {
  const begun = useRef(false);
  useEffect(() => {
    if (!isRead || begun.current) return;
    begun.current = true;
    begin();
  });
}
