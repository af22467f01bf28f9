import type { PatientHistory, WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { Button, DataTable, Loading, Notice, Section, type TableColumn } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { addIds, NO_IDS, removeId } from '../id-sets.ts';
import { OlderVisitsHint, visitCountText } from './older-visits-hint.tsx';
import { type PatientEdits, PatientPart, PatientWithEditButton } from './patient-part.tsx';
import { type HistoryOf, usePatientHistory } from './use-patient-history.ts';
import { type InvoiceCell, reportColumns, visitColumns } from './visit-columns.tsx';
import { VisitValues } from './visit-values.tsx';

type PatientTabProps = {
  api: Pick<Bridge, 'patientHistory' | 'patientRecord'>;
  of: HistoryOf;
  timeZone: string;
  /** Opens the report of a visit, so that the user can print or send it. The visit is identified by its invoice. */
  onReport?: ((patientInvoiceId: string) => void) | undefined;
  /** Set only if the user may edit patients. */
  edit?: PatientEdits | undefined;
  onPatientSaved?: () => void;
  onOpenInvoice?: (patientInvoiceId: string) => void;
  showPatient?: boolean;
  /** If true, shows only the visits, with their total and what is still owed. */
  visits?: boolean;
  /** Called with all visits loaded so far, each time more visits have been loaded. */
  onHistory?: (history: PatientHistory) => void;
  /**
   * The visits that were loaded earlier for this patient, as reported by the prop `onHistory`. The first page of them is shown
   * until the visits have been loaded again.
   */
  held?: PatientHistory | null;
  /** The shown visits are loaded again when this number changes. */
  round?: number;
};

/** A patient with their invoices on this computer, newest first. */
export function PatientTab(props: PatientTabProps) {
  const { api, of, timeZone, onReport, edit, onPatientSaved, onOpenInvoice, showPatient = true, visits = false } = props;
  const { history, problem, readingOlder, readAgain, showOlder } = usePatientHistory(
    api,
    of,
    props.onHistory,
    props.held,
    props.round,
  );
  const [opened, setOpened] = useState(NO_IDS);
  const kept = useFocusKeepingProps(readingOlder, 'tr:last-child button:enabled');

  if (problem) return <Notice tone="problem">{problem}</Notice>;
  if (!history) return <Loading from="computer" />;
  const { patient, earlier, total, olderOnServer } = history;
  const isOpen = ({ patientInvoiceId: id }: WorkInvoiceLine) => opened.has(id);
  const invoice: InvoiceCell = {
    isOpen,
    onToggle: ({ patientInvoiceId: id }) => setOpened(ids => (ids.has(id) ? removeId(ids, id) : addIds(ids, id))),
    onOpenInvoice,
  };
  const isOfPatient = 'patientId' in of;
  const table = (label: string, columns: readonly TableColumn<WorkInvoiceLine>[]) => (
    <DataTable
      label={label}
      columns={columns}
      rows={earlier}
      rowKey={visit => visit.patientInvoiceId}
      rowLabel={visit => `${visit.dayNumber} visit`}
      rowDetail={visit =>
        isOpen(visit) && <VisitValues visit={visit} onReport={onReport && (() => onReport(visit.patientInvoiceId))} />
      }
      empty={isOfPatient ? 'No visit on this computer.' : 'No earlier visit on this computer.'}
      pageSize={0}
      fill={false}
      plain={visits}
    />
  );
  const older = earlier.length < total && (
    <Button size="sm" disabled={readingOlder} onClick={showOlder}>
      Show older ({total - earlier.length} more)
    </Button>
  );

  if (visits) {
    return (
      <div {...kept} className="grid gap-2">
        {table('Visits', visitColumns(invoice, timeZone))}
        <div className="flex flex-wrap items-center gap-3 text-small text-muted">
          {`${visitCountText(total, olderOnServer)} · ${earlier.length} shown`}
          {older}
        </div>
        <OlderVisitsHint olderOnServer={olderOnServer} />
      </div>
    );
  }
  function savedPatient() {
    readAgain();
    onPatientSaved?.();
  }
  const title = isOfPatient ? 'Reports' : 'Earlier reports';
  return (
    <div className="grid gap-5">
      {showPatient &&
        (patient && edit ? (
          <PatientWithEditButton patient={patient} olderOnServer={olderOnServer} edits={edit} onSaved={savedPatient} />
        ) : (
          <PatientPart patient={patient} olderOnServer={olderOnServer} />
        ))}
      <Section title={title} hint={<span className="text-small text-muted tabular-nums">{total}</span>}>
        <div {...kept} className="grid justify-items-start gap-2">
          <div className="w-full min-w-0">{table(title, reportColumns(invoice, timeZone))}</div>
          {older}
          <OlderVisitsHint olderOnServer={olderOnServer} />
        </div>
      </Section>
    </div>
  );
}
