import type { ListedPatient, PatientHistory } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { isFocusLost, KeyBar, Loading, Notice, PillTabs } from '@orvane/ui-kit';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { PATIENT_INVOICE_PROBLEMS } from '../../invoicing/invoicing-problems.ts';
import type { Billing } from '../../invoicing/use-billing.ts';
import { PatientTab } from '../../laboratory/patient/patient-tab.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { PatientCard } from './patient-card.tsx';

export const PANE_TABS = ['Visits', 'Details'] as const;

export type PaneTab = (typeof PANE_TABS)[number];

type PatientLevelProps = {
  api: Pick<Bridge, 'patientHistory' | 'patientRecord'>;
  shell: Pick<ShellLink, 'onSynced'>;
  patient: ListedPatient;
  tab: PaneTab;
  onTab: (tab: PaneTab) => void;
  /** True while a search is running. It may open another patient, so this patient's buttons are disabled. */
  isSearching: boolean;
  billing: Billing | { refusal: unknown } | null;
  /** The patient's visits that have been loaded so far. */
  record: PatientHistory | null;
  onRecord: (record: PatientHistory) => void;
  canWrite: boolean;
  /** Whether the details contain unsaved text. */
  hasTyping: boolean;
  /** Calls `go`, but asks first if typed text would be lost. */
  guard: (go: () => void) => void;
  onNewInvoice: (() => void) | undefined;
  onOpenInvoice: (patientInvoiceId: string) => void;
  details: ReactNode;
};

/** Shows the open patient with their visits and details. Needs a new `key` for each patient. */
export function PatientCardWithTabs(props: PatientLevelProps) {
  const { api, shell, patient, tab, onTab, billing, record, onRecord, canWrite, hasTyping, onNewInvoice, details } = props;
  const open = (next: PaneTab) => next !== tab && props.guard(() => onTab(next));
  const level = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The button "Edit patient" disappears when it is pressed, so the focus moves to the first box.
    if (tab === 'Details' && isFocusLost()) level.current?.querySelector('input')?.focus();
  }, [tab]);
  const [round, setRound] = useState(0);
  const reload = useEffectEvent(() => {
    // If a debt was paid meanwhile, the card gets lower. The boxes below it must not move while the user types there.
    if (!hasTyping) setRound(round => round + 1);
  });
  useEffect(() => shell.onSynced(() => reload()), [shell]);
  return (
    <div ref={level} className="flex min-h-full flex-col gap-4">
      <PatientCard
        patient={patient}
        record={record}
        onEdit={canWrite && tab !== 'Details' ? () => open('Details') : undefined}
        onNewInvoice={onNewInvoice}
        isEditing={canWrite && tab === 'Details'}
        disabled={props.isSearching}
      />
      <PillTabs
        label="Patient views"
        tabs={PANE_TABS}
        active={tab}
        onChange={open}
        look="underline"
        marked={hasTyping ? ['Details'] : []}
        counts={record ? { Visits: record.total } : {}}
        off={props.isSearching && tab !== 'Details' ? ['Details'] : []}
      />
      {/* The visits are also loaded while the details are shown, because the card above shows what the patient owes. */}
      <div hidden={tab === 'Details'}>
        <Visits {...{ api, billing, record, onRecord, round }} patientId={patient.id} onOpenInvoice={props.onOpenInvoice} />
      </div>
      {tab === 'Details' && details}
      <KeyBar
        label="Patient keys"
        keys={[{ key: '↑ ↓', text: 'Move' }, ...(canWrite ? [{ key: 'Ctrl+N', text: 'New patient' }] : [])]}
      />
    </div>
  );
}

type VisitsProps = Pick<PatientLevelProps, 'api' | 'billing' | 'record' | 'onRecord' | 'onOpenInvoice'> & {
  patientId: string;
  round: number;
};

function Visits({ api, patientId, billing, record, onRecord, round, onOpenInvoice }: VisitsProps) {
  if (!billing) return <Loading from="computer" />;
  if ('refusal' in billing) return <Notice tone="problem">{problemOf(billing.refusal, PATIENT_INVOICE_PROBLEMS)}</Notice>;
  return (
    <PatientTab
      api={api}
      of={{ patientId }}
      timeZone={billing.limits.timeZone}
      visits
      showPatient={false}
      onOpenInvoice={onOpenInvoice}
      held={record}
      round={round}
      onHistory={onRecord}
    />
  );
}
