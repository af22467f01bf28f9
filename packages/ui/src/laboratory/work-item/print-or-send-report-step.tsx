import { useState } from 'react';
import { ReportPanel, type ReportPanelProps } from '../report/report-panel.tsx';
import { CorrectedPatientNotice } from './corrected-patient-notice.tsx';
import type { OpenInvoice } from './open-invoice.ts';
import { PaneColumns, SideFoot } from './pane-columns.tsx';
import { StepHead } from './step-head.tsx';
import type { WorkItemStep } from './work-item-steps.ts';

type ReportStepProps = { invoice: OpenInvoice; step: Extract<WorkItemStep, { kind: 'report' }> };

/** The screen for printing or sending a report. The report belongs to this invoice or to an earlier one. */
export function PrintOrSendReportStep({ invoice, step }: ReportStepProps) {
  const { api, line, powers, work } = invoice;
  const { earlier, start } = step;
  const openMoney = powers.takesPayments
    ? work.moneyOf(earlier ?? { id: line.patientInvoiceId, number: line.number })
    : undefined;
  return (
    <PaneColumns>
      <StepHead invoice={invoice} here={earlier ? 'Earlier report' : start === 'print' ? 'Print report' : 'Send report'} onEscape>
        {!earlier && <CorrectedPatientNotice line={line} />}
      </StepHead>
      <ReportPanel
        api={api}
        phone={line.patient.phone}
        patientInvoiceId={earlier?.id ?? line.patientInvoiceId}
        line={earlier ? undefined : line}
        start={start}
        onTakePatientPayment={
          openMoney &&
          (() => {
            // Closes the report first. The payments may open in this same pane, which would otherwise still show the report.
            work.up();
            openMoney();
          })
        }
        onDone={work.finish}
        onClose={() => work.leave.leaveFor(work.up)}
        onDraft={work.leave.setDraft}
      />
    </PaneColumns>
  );
}

const REPORTABLE: ReadonlySet<string> = new Set(['ready', 'partly-ready', 'handed-over', 'partly-handed-over']);

/** Whether the user may now print the invoice's report or send it to the patient. */
export const canGiveReport = ({ powers, line: { stage, cancelled } }: Pick<OpenInvoice, 'line' | 'powers'>): boolean =>
  powers.prints && !cancelled && REPORTABLE.has(stage);

type GiveReportProps = { invoice: OpenInvoice } & Pick<ReportPanelProps, 'focusAsk' | 'hearsRow'>;

/** The panel for giving the report to the patient, at the bottom of the invoice's side column. */
export function GiveReport({ invoice, focusAsk = 0, hearsRow }: GiveReportProps) {
  const { api, line, powers, work, onChanged, onLeaveToList } = invoice;
  // Counts how often the report was given. Each new number resets the panel below.
  const [given, setGiven] = useState(0);
  const [isOut, setOut] = useState(false);
  if (!canGiveReport(invoice) && !isOut) return null;
  return (
    <SideFoot title="Give the report">
      <ReportPanel
        key={given}
        api={api}
        phone={line.patient.phone}
        patientInvoiceId={line.patientInvoiceId}
        line={line}
        start="print"
        layout="column"
        focusAsk={focusAsk + given}
        hearsRow={hearsRow}
        onOut={isOut => {
          setOut(isOut);
          // Removes the message about the previous print. That message would be wrong if this print is cancelled, for example.
          if (isOut) work.setMessage(null);
        }}
        onTakePatientPayment={powers.takesPayments ? work.openMoney : undefined}
        onDone={words => {
          work.setMessage(words);
          setGiven(times => times + 1);
          onChanged();
        }}
        onClose={onLeaveToList}
        onDraft={work.leave.setDraft}
      />
    </SideFoot>
  );
}
