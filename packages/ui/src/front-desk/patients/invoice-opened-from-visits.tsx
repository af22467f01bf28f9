/*
 * Shows an invoice opened from a patient's visits, in one of two ways. If the lab work may be
 * shown and the invoice's line is loaded, it renders the work item and keeps that line fresh
 * itself. Otherwise it renders the money page, which gets just the invoice's id. Both ways wait
 * for billing, and both return to the patient through onUp.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import { calendarDate, hasAnyPermission, PERMISSION_SETS } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { DetailCrumb, Loading, Notice } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import { readLine } from '../../invoice-lists/invoice-reads.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../../invoicing/invoicing-problems.ts';
import { moneyPowersOf } from '../../invoicing/money-page/invoice-money.ts';
import { PatientInvoiceDetail } from '../../invoicing/money-page/patient-invoice-detail.tsx';
import type { Billing } from '../../invoicing/use-billing.ts';
import { WorkItem } from '../../laboratory/work-item/work-item.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';
import type { Leave } from '../../saving/use-leave-warning.ts';

/** What is needed to show an invoice together with its lab work. */
export type InvoiceWork = { api: Bridge; staffId: string };

type PatientInvoiceLevelProps = {
  api: Bridge;
  permissions: readonly string[];
  shell: ShellLink;
  patientName: string;
  patientInvoiceId: string;
  /** The invoice's data, or null if the invoice isn't in the loaded part of the patient's history. */
  line: WorkInvoiceLine | null;
  work: InvoiceWork | undefined;
  billing: Billing | null;
  onUp: () => void;
  onChanged: () => void;
};

/**
 * A missing setup stops both ways of showing the invoice, although only the money page is given
 * the setup. The line and work passed after the spread replace the props that may be null or
 * undefined with the checked values.
 */
export function InvoiceOpenedFromVisits(props: PatientInvoiceLevelProps) {
  const { api, permissions, shell, patientName, patientInvoiceId, line, work, billing, onUp } = props;
  if (!billing) return <Loading from="computer" shape="record" />;
  const { setup, limits } = billing;
  if (!setup) return <Notice tone="problem">{PATIENT_INVOICE_PROBLEMS.NO_INVOICING_SETUP}</Notice>;
  if (work && line) return <InvoiceAtWork {...props} line={line} work={work} timeZone={limits.timeZone} />;
  return (
    <div className="flex h-full flex-col gap-3">
      <DetailCrumb up={{ label: patientName, onUp }} here="Invoice" escape />
      <div className="min-h-0 flex-1">
        <PatientInvoiceDetail
          api={api}
          patientInvoiceId={patientInvoiceId}
          title="Patients"
          setup={setup}
          settings={limits}
          {...moneyPowersOf(permissions)}
          backArrow={false}
          onBack={onUp}
          shell={shell}
          documents={hasAnyPermission(permissions, PERMISSION_SETS.patientInvoicePrinters) ? api : undefined}
        />
      </div>
    </div>
  );
}

type InvoiceAtWorkProps = Pick<PatientInvoiceLevelProps, 'permissions' | 'shell' | 'onUp' | 'onChanged'> & {
  line: WorkInvoiceLine;
  work: InvoiceWork;
  timeZone: string;
};

/**
 * Shows the line from the visits until the first read answers, and keeps to it if a read gives no
 * answer.
 */
function InvoiceAtWork({ permissions, shell, line: visit, work, timeZone, onUp, onChanged }: InvoiceAtWorkProps) {
  const { patientInvoiceId, placedAt } = visit;
  const { round, readAgain } = useReloadCounter(shell);
  // The read needs the calendar day in the given time zone, not the UTC day. An invoice placed at
  // 20:00 UTC belongs to the next day where clocks are five and a half hours ahead.
  const read = () => readLine(work.api, patientInvoiceId, calendarDate(placedAt, timeZone));
  // A sync doesn't reload the patient's visits while one of them is open. So the open invoice is loaded separately.
  const line = useAnswer(patientInvoiceId, read, round).answer ?? visit;
  // Null means that no step is open. During the step 'run' the crumb is hidden altogether.
  const [step, setStep] = useState<string | null>(null);
  const leave = useRef<Leave>(null);
  // Looks at the ref on each click, because the work item may set or clear it between renders. If
  // a leave function is there, it receives onUp and decides whether to go on; otherwise onUp runs
  // at once.
  const up = () => (leave.current ? leave.current(onUp) : onUp());
  return (
    // The negative margins let the invoice reach the edges of the pane, as on the other screens.
    <div className="-m-3 flex h-[calc(100%+1.5rem)] flex-col">
      {step !== 'run' && (
        <div className="px-3 pt-3">
          <DetailCrumb
            up={{ label: 'Patients', onUp: up }}
            here={`${line.dayNumber} · ${line.patient.name}`}
            // While a step such as result entry is open, that step handles Esc itself.
            escape={step === null}
          />
        </div>
      )}
      <div className="min-h-0 flex-1 p-3">
        <WorkItem
          key={patientInvoiceId}
          screen={{ api: work.api, permissions, staffId: work.staffId, shell }}
          line={line}
          view="desk"
          title="Patients"
          timeZone={timeZone}
          leaveRef={leave}
          onChanged={() => {
            // Renews only the line read in this component. The parent owns the visit passed in, so
            // it has to be told separately.
            readAgain();
            onChanged();
          }}
          onLeaveToList={onUp}
          onStepChange={setStep}
        />
      </div>
    </div>
  );
}
