/*
 * Shows the patient list beside a pane that holds the form for someone new, one invoice, or the
 * open patient with their visits and details, in that order of precedence. The list hook decides
 * which patient is open, while this component keeps the search text, the chosen tab, the open
 * invoice and the unfinished new form. Moves that could lose typing go through `guard`. Each
 * choice also outdates the reads begun before it, so a slow answer after a save can't pull the
 * user away from whoever they chose since.
 */
import { Loading, Mailbox, type MailboxHandle, Notice, Page, SearchField } from '@orvane/ui-kit';
import { useCallback, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { Bridge } from '../../../../src/shared/index.ts';
import { POLL_MS } from '../access/shell-words.ts';
import { count } from '../common/count.ts';
import type { ShellLink } from '../common/shell-link.ts';
import { useAddKey } from '../common/use-add-key.ts';
import { useLeaveGuard } from '../common/use-leave-guard.tsx';
import { useNewest } from '../common/use-newest.ts';
import { useBilling } from '../invoicing/use-billing.ts';
import { useDraft } from '../records/use-draft.ts';
import { DetailsForm, PatientDetails } from './details-form.tsx';
import { NewPatientPane } from './new-patient-pane.tsx';
import { EMPTY_PATIENT_FORM, samePatientForm } from './patient-form.ts';
import { type InvoiceWork, PatientInvoiceLevel } from './patient-invoice-level.tsx';
import { type PaneTab, PatientLevel } from './patient-level.tsx';
import { type PatientOrder, patientRow, SORTS } from './patient-list.tsx';
import { usePatientList } from './use-patient-list.ts';
import { usePatientRecord } from './use-patient-record.ts';

/** In the place of a patient's id, while someone new is registered. */
const NEW = 'new-patient';

export type PatientsScreenProps = {
  api: Bridge;
  permissions: readonly string[];
  /**
   * Without it, patient details are read-only and nobody new can be registered.
   */
  canWrite: boolean;
  /**
   * Governs only the action for a new invoice; existing invoices open without it.
   */
  canInvoice: boolean;
  shell: ShellLink;
  pollMs?: number;
  /** From a link. */
  openPatientId?: string | undefined;
  openPatientName?: string | undefined;
  /** Opens on the form for someone new. */
  startsNew?: boolean;
  /** Opens invoices with their lab work; without it they show their money alone. */
  work?: InvoiceWork | undefined;
};

/** Everyone the lab knows, with their visits and details. */
export function PatientsScreen(props: PatientsScreenProps) {
  const { api, permissions, canWrite, canInvoice, shell, pollMs = POLL_MS, openPatientId, openPatientName = '', work } = props;
  // A linked name only seeds the search when the screen mounts; a later change of the prop leaves
  // the typed text alone.
  const [search, setSearch] = useState(openPatientName);
  const [order, setOrder] = useState<PatientOrder>('visit');
  const [hasTyping, setTyping] = useState(false);
  const list = usePatientList({
    api,
    shell,
    search,
    order,
    pollMs,
    hasTyping,
    linkedId: openPatientId,
  });
  const items = useMemo(() => list.rows.map(patientRow), [list.rows]);
  const patient = list.open;
  const billing = useBilling(api);

  const { onDraft, guard, dialog } = useLeaveGuard(shell);
  // Typing in the details has two listeners: `hasTyping` informs the list and the patient's pane,
  // and `onDraft` informs the leave guard.
  const onDetailsDraft = useCallback(
    (typing: boolean) => {
      setTyping(typing);
      onDraft(typing);
    },
    [onDraft],
  );
  // Held here and not in the pane, so a half-typed patient survives a look at somebody else. Only
  // registering or cancelling empties it, and until then it is reported as a draft even while its
  // pane is closed.
  const [newForm, setNewForm] = useState(EMPTY_PATIENT_FORM);
  useDraft(shell.reportDraft, !samePatientForm(newForm, EMPTY_PATIENT_FORM));

  const [isNew, setNew] = useState(canWrite && props.startsNew === true);
  const record = usePatientRecord(api);
  // The tab is stored with its patient's id, so a tab chosen for one patient doesn't carry over:
  // anybody else starts on "Visits".
  const [chosenTab, chooseTab] = useState<{ patientId: string; tab: PaneTab } | null>(null);
  const [invoice, setInvoice] = useState<{ patientId: string; id: string } | null>(null);
  // An invoice counts as open only while its own patient is. If the list opens patient B while
  // patient A's invoice is still stored, this is null and B's own pane shows.
  const openInvoice = invoice && invoice.patientId === patient?.id ? invoice.id : null;

  const mailbox = useRef<MailboxHandle>(null);
  /** After the control that had the focus is gone, the arrows work on in the list. */
  function backToList(change: () => void) {
    // The change must be in the DOM before the focus moves, and a plain state update would be
    // rendered only later.
    flushSync(change);
    mailbox.current?.focusList();
  }
  // Whoever was stored opens only if nobody else was chosen meanwhile.
  const beginChoice = useNewest();
  // The list is never given the placeholder id, so cancelling a registration returns to whichever
  // patient it still has open.
  function choose(id: string) {
    beginChoice();
    setNew(id === NEW);
    setInvoice(null);
    if (id !== NEW) list.choose(id);
  }

  const addButton = useRef<HTMLButtonElement>(null);
  // Undefined without the right to write, which also removes the add button further down.
  const addNew = canWrite ? () => guard(() => choose(NEW)) : undefined;
  useAddKey(addButton, addNew);

  function pane() {
    if (isNew) {
      return (
        <NewPatientPane
          api={api}
          form={newForm}
          onChange={setNewForm}
          onRegistered={async (id, entry) => {
            // Taken before the wait, so that a choice made during the read counts as newer.
            const isStillWanted = beginChoice();
            shell.statusChanged();
            const stored = await list.readStored(id, entry);
            // Emptied even if the user has moved on, because this person is now registered and
            // would otherwise remain as a draft.
            setNewForm(EMPTY_PATIENT_FORM);
            if (!isStillWanted()) return;
            backToList(() => {
              setNew(false);
              list.show(stored);
            });
          }}
          onCancel={() => {
            // Outdates a registration whose stored patient is still being read, so it can't open
            // after the cancel.
            beginChoice();
            backToList(() => {
              setNew(false);
              setNewForm(EMPTY_PATIENT_FORM);
            });
          }}
        />
      );
    }
    if (!patient) return null;
    if (openInvoice) {
      return (
        <PatientInvoiceLevel
          api={api}
          permissions={permissions}
          shell={shell}
          patientName={patient.name}
          patientInvoiceId={openInvoice}
          line={record.of(patient.id)?.earlier.find(visit => visit.patientInvoiceId === openInvoice) ?? null}
          work={work}
          billing={billing && 'refusal' in billing ? null : billing}
          onUp={() => backToList(() => setInvoice(null))}
          onChanged={() => record.readVisitAgain(patient.id, openInvoice)}
        />
      );
    }
    // The key gives each patient a fresh pane, so state inside it can't pass from one patient to
    // the next.
    return (
      <PatientLevel
        key={patient.id}
        api={api}
        patient={patient}
        tab={chosenTab?.patientId === patient.id ? chosenTab.tab : 'Visits'}
        onTab={tab => {
          list.choose(patient.id);
          chooseTab({ patientId: patient.id, tab });
        }}
        billing={billing}
        record={record.of(patient.id)}
        onRecord={history => record.hold(patient.id, history)}
        canWrite={canWrite}
        hasTyping={hasTyping}
        guard={guard}
        onNewInvoice={canInvoice ? () => shell.openNewPatientInvoice(patient) : undefined}
        onOpenInvoice={id => {
          list.choose(patient.id);
          setInvoice({ patientId: patient.id, id });
        }}
        details={
          canWrite ? (
            <DetailsForm
              api={api}
              patient={patient}
              onDraft={onDetailsDraft}
              onSaved={async entry => {
                // The form gets the stored patient back in any case, but the list shows them only
                // if no other choice was made meanwhile.
                const isStillWanted = beginChoice();
                shell.statusChanged();
                const stored = await list.readStored(patient.id, entry);
                if (isStillWanted()) list.show(stored);
                return stored;
              }}
              onRefused={async () => {
                // After a refusal, the patient is read again and replaces the one shown. If
                // nothing is found, the pane stays as it is.
                const isStillWanted = beginChoice();
                const latest = await list.readStored(patient.id, patient);
                if (latest && isStillWanted()) list.show(latest);
              }}
            />
          ) : (
            <PatientDetails patient={patient} />
          )
        }
      />
    );
  }

  return (
    <Page title="Patients">
      <Mailbox
        ref={mailbox}
        wide={work !== undefined && openInvoice !== null}
        label="Patients"
        items={items}
        selected={isNew ? NEW : (patient?.id ?? null)}
        // The open patient's own row asks nothing of the typing in their details.
        onSelect={id => (isNew || openInvoice || id !== patient?.id) && guard(() => choose(id))}
        toolbar={
          <>
            <SearchField
              label="Search patients"
              placeholder="Search by name or phone"
              value={search}
              onChange={event => {
                // New search text also takes away the notice about a patient who isn't in the
                // list.
                setSearch(event.target.value);
                list.forgetMissed();
              }}
            />
            {list.missed && <Notice>That patient isn’t in the list here.</Notice>}
          </>
        }
        sort={{ value: order, options: SORTS, onChange: setOrder }}
        {...(addNew && {
          add: {
            label: 'New patient',
            onAdd: addNew,
            place: 'list' as const,
            title: 'New patient (Ctrl+N)',
            keys: 'Control+N',
            ref: addButton,
          },
        })}
        empty={<EmptyList answered={list.answered} canWrite={canWrite} />}
        footer={count(list.rows.length, 'patient', 'patients')}
        nothingOpen="Choose a patient to see them (↑ ↓ moves)"
      >
        {pane()}
      </Mailbox>
      {dialog}
    </Page>
  );
}

/**
 * The words follow the search that was answered, not the text in the field, which may already be
 * ahead of it. Null means no answer yet, and an empty string means a list without a search.
 */
function EmptyList({ answered, canWrite }: { answered: string | null; canWrite: boolean }) {
  if (answered === null) return <Loading from="computer" />;
  if (answered === '') return `No patients yet.${canWrite ? ' Register the first one with New patient.' : ''}`;
  return `No patient matches “${answered}”.${canWrite ? ' Register them with New patient.' : ''}`;
}
