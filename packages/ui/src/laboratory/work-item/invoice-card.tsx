import type { HeldPatient, WorkInvoiceLine } from '@orvane/application';
import type { Priority } from '@orvane/contracts';
import type { ReactNode } from 'react';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { shortAgeAndSex } from '../../patients/patient-text.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatReadyAt } from '../../words/time-text.ts';
import { lateShort, lateText } from '../lab-text.ts';
import { lateMinutesOf } from '../worklist/lab-board.ts';
import { CorrectedPatientNotice } from './corrected-patient-notice.tsx';
import { expectedTime } from './item-progress.ts';

/** Returns a patient's age and sex, such as "37 F" or "4 m F". Null if the patient isn't on this computer yet. */
export const shortAgeSex = ({ held, ...who }: Pick<HeldPatient, 'held' | 'age' | 'sex'>): string | null =>
  held ? shortAgeAndSex(who) : null;

/** The client who sent the patient. Without a client, the invoice's channel, such as "Walk-in" or "Home collection". */
export const clientOrChannelName = ({ clientName, patientInvoiceChannelName }: WorkInvoiceLine): string =>
  clientName ?? patientInvoiceChannelName ?? '—';

const PRIORITIES: Readonly<Record<Priority, { text: string; look: string } | null>> = {
  stat: { text: 'STAT', look: 'text-late' },
  urgent: { text: 'URGENT', look: 'text-soon' },
  routine: null,
};

export type InvoiceCardProps = {
  line: WorkInvoiceLine;
  /** The lab's time zone. */
  timeZone: string;
  now: Date;
  /** Facts shown in columns at the end of the card. */
  facts?: readonly { label: string; value: ReactNode }[];
  /** Small buttons at the end of the card. */
  actions?: ReactNode;
  /** Whether to show the invoice's total, the time when the results are due, and how late they are. */
  billedLine?: boolean;
};

/** Shows the patient and the main facts of the open invoice. */
export function InvoiceCard({ line, timeZone, now, facts = [], actions, billedLine = true }: InvoiceCardProps) {
  const { patient, priority, cancelled } = line;
  const urgency = PRIORITIES[priority];
  const payer = `Doctor ${line.patientInvoiceDoctorName ?? 'Self'} · ${clientOrChannelName(line)}`;
  const payerAtEnd = billedLine && facts.length === 0;
  return (
    <section aria-label="Patient and invoice" className="grid shrink-0 gap-2 rounded-sheet border bg-paper px-4 py-3 text-ink">
      <div className="flex flex-wrap items-center gap-x-5 gap-y-2">
        <div className="min-w-56 flex-1">
          <div className="flex flex-wrap items-baseline gap-x-2">
            <h2 className="font-title text-title font-bold wrap-anywhere">{patient.name}</h2>
            <span className="font-semibold">{shortAgeSex(patient)}</span>
            {urgency && <b className={urgency.look}>{urgency.text}</b>}
            {cancelled && <span className="text-muted">Cancelled</span>}
          </div>
          <div className="flex flex-wrap justify-between gap-x-4 text-small text-muted">
            <span>
              <PatientInvoiceRef number={line.number} dayNumber={line.dayNumber} />
              {billedLine ? <Billed line={line} timeZone={timeZone} now={now} /> : ` · ${payer}`}
            </span>
            {payerAtEnd && <span>{payer}</span>}
          </div>
        </div>
        {facts.length > 0 && (
          <dl className="flex flex-wrap gap-y-2">
            {facts.map(({ label, value }) => (
              <div key={label} className="border-l px-4 last:pr-0">
                <dt className="text-tiny text-muted">{label}</dt>
                <dd className="font-semibold">{value}</dd>
              </div>
            ))}
          </dl>
        )}
        {actions && <div className="flex flex-wrap items-center gap-2">{actions}</div>}
      </div>
      <CorrectedPatientNotice line={line} />
    </section>
  );
}

function Billed({ line, timeZone, now }: Pick<InvoiceCardProps, 'line' | 'timeZone' | 'now'>) {
  const due = expectedTime(line);
  const late = lateMinutesOf(line, now);
  return (
    <>
      {` · ${formatRupees(line.totalPaise)}`}
      {due && ` · Due ${formatReadyAt(due, now, timeZone)}`}
      {late !== null && (
        <>
          {' · '}
          <span title={lateText(late)} className="font-semibold text-late">
            {lateShort(late)}
          </span>
        </>
      )}
    </>
  );
}
