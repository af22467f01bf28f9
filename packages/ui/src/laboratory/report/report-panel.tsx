import type { WorkInvoiceLine } from '@orvane/application';
import { classes, Loading, Notice, Surface } from '@orvane/ui-kit';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import type { Bridge, PreparedReport, PrintedDocument } from '../../../../../src/shared/index.ts';
import { useAttempt } from '../../access/use-attempt.ts';
import { useTypesElsewhere } from '../../common/is-typing.ts';
import { isOverPage, letterKey } from '../../common/letter-key.ts';
import { problemOf } from '../../common/problems.ts';
import { codeOf } from '../../common/refusal.ts';
import { useTypedWords } from '../../common/use-typed-words.ts';
import { usePaper } from '../../printing/paper-choice.tsx';
import { BalanceWarning } from './balance-warning.tsx';
import { PrintedQuestion } from './printed-question.tsx';
import { PrintOptions, ReportSteps, TestsOnReport } from './report-parts.tsx';
import { ACTIONS, OUT_OF_DATE, PROBLEMS, type ReportWay, wayOfKey } from './report-words.ts';
import { SendDialog } from './send-dialog.tsx';
import { usePreparedReport } from './use-prepared-report.ts';

export type ReportPanelProps = {
  api: Pick<
    Bridge,
    'prepareReport' | 'printReport' | 'saveReport' | 'sendReport' | 'handOverReport' | 'confirmPrinted' | 'confirmSent'
  > &
    Partial<Pick<Bridge, 'letterheadSpace' | 'setLetterheadSpace'>>;
  patientInvoiceId: string;
  /** The invoice as its list knows it by now: a change of what can go out is followed. None for an earlier invoice. */
  line?: WorkInvoiceLine | undefined;
  /** "whatsapp" and "in-person" begin by themselves. */
  start: ReportWay;
  onTakePatientPayment?: (() => void) | undefined;
  /** The report went out, and that was recorded; in words. */
  onDone: (words: string) => void;
  /** Esc. */
  onClose: () => void;
  /** Hears in words what is typed and not used yet. */
  onDraft?: (words: string | null) => void;
  /** A step of its own, or a part of a side column. */
  layout?: 'page' | 'column';
  /** Above 0 it brings the keyboard to the main step, and each other number does so again. */
  focusAsk?: number;
};

/** Where one invoice's report goes out to the patient. Only what is known to have happened is recorded as handed over. */
export function ReportPanel(props: ReportPanelProps) {
  return <Panel key={props.patientInvoiceId} {...props} />;
}

/** What stands in the panel's place until it is answered. */
type Question =
  | { kind: 'money owed'; way: ReportWay }
  | { kind: 'printed'; opened: NonNullable<PrintedDocument['opened']> }
  | { kind: 'sent'; reason: string | null };

const problemWords = (error: unknown) => problemOf(error, PROBLEMS);

function Panel(props: ReportPanelProps) {
  const { api, patientInvoiceId, line, start, onTakePatientPayment, onDone, onClose, onDraft, layout = 'page' } = props;
  const [question, ask] = useState<Question | null>(null);
  const [message, setMessage] = useState<string | null>(null);
  const { busy, problem, attempt, clearProblem } = useAttempt(PROBLEMS);
  const isFree = question === null && !busy;
  const prepared = usePreparedReport({ api, patientInvoiceId, line, isFree, wordsOf: problemWords });
  const { report, chosen } = prepared;
  const paper = usePaper(api);

  const [hasNumber, setHasNumber] = useState(false);
  const [hasReason, setHasReason] = useState(false);
  useTypedWords(onDraft, hasNumber ? 'The WhatsApp number typed' : hasReason ? 'The reason typed' : null);

  const isComplete = report !== null && isWhole(report, chosen);
  const [finished, setFinished] = useState(true);
  useEffect(() => {
    if (isComplete) setFinished(true);
  }, [isComplete]);
  const handsOver = isComplete && finished;

  const panel = usePanelFocus(
    props.focusAsk ?? Number(layout === 'page'),
    isFree && (report !== null || prepared.problem !== null),
  );
  const name = `the report of ${report?.dayNumber}`;
  const copy = `a copy of ${name}. It is not recorded as handed over.`;

  function choose(way: ReportWay) {
    if (!isFree || !report || chosen.length === 0) return;
    if (report.balanceDuePaise > 0) ask({ kind: 'money owed', way });
    else take(way, null);
  }

  function take(way: ReportWay, reason: string | null) {
    setMessage(null);
    clearProblem();
    if (way === 'whatsapp') return ask({ kind: 'sent', reason });
    ask(null);
    attempt(undefined, () => send[way](reason), followRefusal);
  }

  const send = {
    async print(reason: string | null) {
      const { outcome, opened } = await api.printReport(patientInvoiceId, [...chosen], reason, handsOver);
      if (outcome === 'cancelled') setMessage('Printing was cancelled. Nothing was recorded.');
      else if (opened) ask({ kind: 'printed', opened });
      else if (outcome === 'opened') setMessage(`Opened ${copy}`);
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

  function takeKey(event: KeyboardEvent) {
    if (event.defaultPrevented || event.repeat || isOverPage(event)) return;
    const way = wayOfKey(letterKey(event));
    if (event.key === 'Escape') onClose();
    else if (way) choose(way);
    else return;
    event.preventDefault();
  }

  function shown(): ReactNode {
    if (!report) return prepared.problem ? <Notice tone="problem">{prepared.problem}</Notice> : <Loading from="computer" />;
    switch (question?.kind) {
      case 'money owed':
        return (
          <BalanceWarning
            balanceDuePaise={report.balanceDuePaise}
            discountWaitingPaise={report.discountWaitingPaise}
            what={ACTIONS[question.way].phrase}
            onTakePatientPayment={onTakePatientPayment}
            onGoAhead={reason => take(question.way, reason)}
            onCancel={() => ask(null)}
            onDraft={setHasReason}
          />
        );
      case 'printed':
        return (
          <PrintedQuestion
            what={name}
            onPrinted={async () => {
              await api.confirmPrinted(question.opened);
              ask(null);
              onDone(`Printed ${name}.`);
            }}
            onNotPrinted={() => {
              ask(null);
              setMessage('Not printed. Nothing was recorded.');
            }}
          />
        );
      case 'sent':
        return (
          <SendDialog
            phone={report.phone}
            what={name}
            onSend={async number => {
              try {
                return await api.sendReport(patientInvoiceId, [...chosen], number, question.reason);
              } catch (error) {
                followRefusal(error);
                throw error;
              }
            }}
            onSent={async opened => {
              await api.confirmSent(opened);
              ask(null);
              onDone(`Recorded ${name} as sent on WhatsApp.`);
            }}
            onClose={() => ask(null)}
            onDraft={setHasNumber}
          />
        );
      default:
        return (
          <Offer report={report} layout={layout}>
            {offer(report)}
          </Offer>
        );
    }
  }

  function offer({ tests, pending }: PreparedReport) {
    return (
      <>
        {tests.length === 0 ? (
          <p>No test on this invoice is released yet, so there is no report to give.</p>
        ) : (
          <TestsOnReport tests={tests} chosen={chosen} onChoose={prepared.setChosen} isShort={layout === 'column'} />
        )}
        {pending.length > 0 && <Notice>Not released yet: {pending.join(', ')}. The report says it is partial.</Notice>}
        {message && (
          <p role="status" className="font-semibold">
            {message}
          </p>
        )}
        {(problem ?? prepared.problem) && <Notice tone="problem">{problem ?? prepared.problem}</Notice>}
        {tests.length > 0 && (
          <>
            <PrintOptions
              handsOver={handsOver}
              isComplete={isComplete}
              hasPending={pending.length > 0}
              busy={busy}
              paper={paper}
              onFinished={setFinished}
            />
            <ReportSteps disabled={busy || chosen.length === 0} isColumn={layout === 'column'} onChoose={choose} />
          </>
        )}
      </>
    );
  }

  return (
    <section
      ref={panel}
      tabIndex={-1}
      aria-label={report ? `Report of ${report.dayNumber}` : 'Report'}
      onKeyDown={takeKey}
      className="outline-none"
    >
      {shown()}
    </section>
  );
}

const isWhole = ({ tests, pending }: PreparedReport, chosen: readonly string[]) =>
  tests.length > 0 && pending.length === 0 && chosen.length === tests.length;

type OfferProps = { report: PreparedReport; layout: 'page' | 'column'; children: ReactNode };

function Offer({ report, layout, children }: OfferProps) {
  const isPage = layout === 'page';
  return (
    <Surface tone={isPage ? 'paper' : 'plain'} className={classes('grid gap-3', isPage && 'p-4')}>
      {isPage && (
        <h2 className="font-title text-title font-bold wrap-anywhere">
          Report of {report.dayNumber} · {report.patientName}
        </h2>
      )}
      {children}
    </Surface>
  );
}

/** Begins once, with the first report that was read. */
function useStart(isRead: boolean, begin: () => void) {
  const begun = useRef(false);
  useEffect(() => {
    if (!isRead || begun.current) return;
    begun.current = true;
    begin();
  });
}

/** Puts the focus on the main step, or on the panel itself, so that its keys work: when it is asked to, and after each question. */
function usePanelFocus(ask: number, isReady: boolean) {
  const panel = useRef<HTMLElement>(null);
  const heard = useRef(0);
  const wasReady = useRef(false);
  const typesElsewhere = useTypesElsewhere(ask);
  useEffect(() => {
    if (!isReady) return;
    const isLost = wasReady.current && document.activeElement === document.body;
    const isAsked = ask > 0 && ask !== heard.current && !typesElsewhere();
    if (isAsked || isLost) {
      (panel.current?.querySelector<HTMLElement>('[data-main-step]:not(:disabled)') ?? panel.current)?.focus();
    }
    heard.current = ask;
    wasReady.current = true;
  }, [isReady, ask, typesElsewhere]);
  return panel;
}
