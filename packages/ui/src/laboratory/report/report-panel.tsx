import type { Bridge, PreparedReport } from '@orvane/requests';
import { classes, ignoreTypingUntilNoticeClosed, Loading, Notice, Surface } from '@orvane/ui-kit';
import { type KeyboardEvent as ReactKeyboardEvent, type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { isInDialogOrMenu, singleLetterShortcutOf } from '../../keys/single-letter-shortcut-of.ts';
import { useKeysFromOpenRow } from '../../keys/use-keys-from-open-row.ts';
import { usePanelFocus } from '../../keys/use-panel-focus.ts';
import { type Paper, usePaper } from '../../printing/paper-choice.tsx';
import { PrintedQuestion } from '../../printing/printed-question.tsx';
import { SendDialog } from '../../printing/send-dialog.tsx';
import { useReportUnsavedWork } from '../../saving/use-report-unsaved-work.ts';
import { BalanceWarning } from './balance-warning.tsx';
import { GiveReportButtons, PrintOptions, TestsOnReport } from './report-parts.tsx';
import { ACTIONS, wayOfKey } from './report-words.ts';
import { type GivingReport, type ReportToGive, useGivingReport } from './use-giving-report.ts';

export type ReportPanelProps = ReportToGive & {
  api: Partial<Pick<Bridge, 'letterheadSpace' | 'setLetterheadSpace'>>;
  /** The patient's current phone number, even if it was corrected after the report was loaded. */
  phone: string | null;
  onTakePatientPayment?: (() => void) | undefined;
  /** Called when the user closes the panel with Esc. */
  onClose: () => void;
  /**
   * Called with a description of what would be lost if the panel closed, such as "The reason typed". Called with null if nothing
   * would be lost.
   */
  onDraft?: (words: string | null) => void;
  /**
   * Called with true when printing or sending starts, and with false once the outcome is known. The parent component must keep
   * this report panel open in between.
   */
  onOut?: (isOut: boolean) => void;
  /** "page" if the panel fills the whole pane, "column" if it is part of a side column. */
  layout?: 'page' | 'column';
  /** Each increase of this number moves the focus to the main button. */
  focusAsk?: number;
  /**
   * Whether the panel's shortcuts also work while the invoice's row in the list has the focus. False where results are entered,
   * because a user who presses letters there probably wants to type a result.
   */
  hearsRow?: boolean;
};

/**
 * The panel from which an invoice's report is given to the patient. If printing or sending fails, the report isn't recorded as
 * handed over.
 */
export function ReportPanel(props: ReportPanelProps) {
  return <Panel key={props.patientInvoiceId} {...props} />;
}

function Panel(props: ReportPanelProps) {
  const { api, onTakePatientPayment, onClose, onDraft, onOut, layout = 'page', hearsRow = false } = props;
  const giving = useGivingReport(props);
  const { report, problem, isFree, question, choose } = giving;
  const paper = usePaper(api);
  useTold(onOut, giving.isOut);

  const [hasNumber, setHasNumber] = useState(false);
  const [hasReason, setHasReason] = useState(false);
  const typed = hasNumber ? 'The WhatsApp number typed' : hasReason ? 'The reason typed' : null;
  useReportUnsavedWork(onDraft, giving.unanswered ?? typed);

  const panel = usePanelFocus<HTMLElement>({
    ask: props.focusAsk ?? Number(layout === 'page'),
    isReady: isFree && (report !== null || problem !== null),
  });
  function takeKey(event: KeyboardEvent | ReactKeyboardEvent) {
    if (event.defaultPrevented || isInDialogOrMenu(event)) return;
    const way = wayOfKey(singleLetterShortcutOf(event));
    if (event.key === 'Escape') onClose();
    else if (way && report) choose(way);
    // The report hasn't loaded. The user may already go on to the next patient, so they must see that nothing was printed.
    else if (way) ignoreTypingUntilNoticeClosed();
    else return;
    event.preventDefault();
  }
  useKeysFromOpenRow(panel, event => hearsRow && takeKey(event));

  function shown(): ReactNode {
    if (!report) return problem ? <Notice tone="problem">{problem}</Notice> : <Loading from="computer" />;
    switch (question?.kind) {
      case 'money owed':
        return (
          <BalanceWarning
            balanceDuePaise={report.balanceDuePaise}
            waitingDiscountPaise={report.waitingDiscountPaise}
            on={props.line ? 'this invoice' : `invoice ${report.patientInvoiceNumber}`}
            what={ACTIONS[question.way].phrase}
            onTakePatientPayment={onTakePatientPayment}
            onGoAhead={reason => giving.goAhead(question.way, reason)}
            onCancel={giving.closeQuestion}
            onDraft={setHasReason}
          />
        );
      case 'printed':
        return (
          <PrintedQuestion
            what={giving.name}
            isInViewer={question.isInViewer}
            onPrinted={() => giving.printed(question.opened)}
            onNotPrinted={giving.notPrinted}
          />
        );
      case 'sent':
        return (
          <SendDialog
            phone={props.phone}
            what={giving.name}
            onSend={number => giving.openChat(number, question.reason)}
            onSent={giving.sent}
            onClose={giving.closeQuestion}
            onDraft={setHasNumber}
          />
        );
      default:
        return <Offer report={report} giving={giving} layout={layout} paper={paper} />;
    }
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

function useTold(onOut: ReportPanelProps['onOut'], isOut: boolean) {
  const tell = useEffectEvent((isOut: boolean) => onOut?.(isOut));
  useEffect(() => {
    if (!isOut) return;
    tell(true);
    return () => tell(false);
  }, [isOut]);
}

type OfferProps = { report: PreparedReport; giving: GivingReport; layout: 'page' | 'column'; paper: Paper | undefined };

/** Shows which tests can be on the report, and the buttons that print, save or send it. */
function Offer({ report, giving, layout, paper }: OfferProps) {
  const { tests, pending, dayNumber, patientName } = report;
  const { chosen, busy, message, problem } = giving;
  const isPage = layout === 'page';
  return (
    <Surface tone={isPage ? 'paper' : 'plain'} className={classes('grid gap-3', isPage && 'p-4')}>
      {isPage && (
        <h2 className="font-title text-title font-bold wrap-anywhere">
          Report of {dayNumber} · {patientName}
        </h2>
      )}
      {tests.length === 0 ? (
        <p>No test on this invoice is released yet, so there is no report to give.</p>
      ) : (
        <TestsOnReport tests={tests} chosen={chosen} onChoose={giving.setChosen} isShort={layout === 'column'} />
      )}
      {pending.length > 0 && <Notice>Not released yet: {pending.join(', ')}. The report says it is partial.</Notice>}
      {message && (
        <p role="status" className="font-semibold">
          {message}
        </p>
      )}
      {problem && <Notice tone="problem">{problem}</Notice>}
      {tests.length > 0 && (
        <>
          <PrintOptions
            handsOver={giving.handsOver}
            isComplete={giving.isComplete}
            hasPending={pending.length > 0}
            busy={busy}
            paper={paper}
            onHandsOverChange={giving.setFinished}
          />
          <GiveReportButtons disabled={busy || chosen.length === 0} isColumn={layout === 'column'} onChoose={giving.choose} />
        </>
      )}
    </Surface>
  );
}
