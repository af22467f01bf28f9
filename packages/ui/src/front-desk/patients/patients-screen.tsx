import type { Bridge } from '@orvane/requests';
import {
  isFocusLost,
  Loading,
  leadsAlong,
  Mailbox,
  type MailboxHandle,
  Notice,
  Page,
  SearchField,
  useLatest,
} from '@orvane/ui-kit';
import { useCallback, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useBilling } from '../../invoicing/use-billing.ts';
import { useAddKey } from '../../keys/use-add-key.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useAnnounceSaved } from '../../reading/screen-reader-status.tsx';
import { useDraft } from '../../saving/use-draft.ts';
import { useLeaveGuard } from '../../saving/use-leave-guard.tsx';
import { count } from '../../words/count.ts';
import type { InvoiceWork } from './invoice-opened-from-visits.tsx';
import { NewPatientPane } from './new-patient-pane.tsx';
import { OpenPatientPane } from './open-patient-pane.tsx';
import { type PatientOrder, patientRow, SORTS } from './patient-list.tsx';
import { useLastPatientHistoryCache } from './use-last-patient-history-cache.ts';
import { useNewPatient } from './use-new-patient.ts';
import { useOpenPatient } from './use-open-patient.ts';
import { LIST_LIMIT, usePatientListAndOpenPatient } from './use-patient-list-and-open-patient.ts';

/** Used instead of a patient's id while a new patient is being registered. */
const NEW = 'new-patient';

/** The time between two reloads of the patients, in ms. */
const POLL_MS = 2000;

export type PatientsScreenProps = {
  api: Bridge;
  permissions: readonly string[];
  canWrite: boolean;
  canInvoice: boolean;
  shell: ShellLink;
  pollMs?: number;
  /** The patient to open at first, if the user came here through a link. */
  openPatientId?: string | undefined;
  openPatientName?: string | undefined;
  /** Whether the screen opens with the form for a new patient. */
  startsNew?: boolean;
  /** What is needed to show an invoice with its tests and results. Undefined if only the invoice's payments are shown. */
  work?: InvoiceWork | undefined;
};

/** The screen with all patients of the lab, their visits and their details. */
export function PatientsScreen(props: PatientsScreenProps) {
  const { api, canWrite, shell, pollMs = POLL_MS, openPatientId, openPatientName = '', work } = props;
  const [search, setSearch] = useState(openPatientName);
  const [order, setOrder] = useState<PatientOrder>('visit');
  const [hasTyping, setTyping] = useState(false);
  const list = usePatientListAndOpenPatient({
    api,
    shell,
    search,
    order,
    pollMs,
    hasTyping,
    linkedId: openPatientId,
  });
  const items = useMemo(() => list.rows.map(patientRow), [list.rows]);
  const billing = useBilling(api);

  const { onDraft, guard, dialog, leaving } = useLeaveGuard(shell);
  const onDetailsDraft = useCallback(
    (typing: boolean) => {
      setTyping(typing);
      onDraft(typing);
    },
    [onDraft],
  );
  const startsNew = canWrite && props.startsNew === true;
  const open = useOpenPatient(list, startsNew);
  const newPatient = useNewPatient(api, open.isNew);
  useDraft(shell.reportDraft, newPatient.hasTyping);

  const record = useLastPatientHistoryCache(api);
  const { patient } = open;
  const latest = useLatest({ newPatient, isNew: open.isNew, search });

  const mailbox = useRef<MailboxHandle>(null);
  /**
   * Applies a change that may remove the focused control. If the control disappears, the list gets the focus, so that the arrow
   * keys work there.
   */
  function backToList(change: () => void) {
    flushSync(change);
    if (isFocusLost()) mailbox.current?.focusList();
  }

  const addButton = useRef<HTMLButtonElement>(null);
  const addNew = canWrite
    ? () =>
        guard(() => {
          // The form may have been saved and emptied while `guard` waited.
          latest.current.newPatient.begin();
          open.openNew();
        })
    : undefined;
  useAddKey(addButton, addNew);

  /** Empties and closes the form for a new patient. */
  function leaveForm(show = () => {}) {
    backToList(() => {
      newPatient.clear();
      open.leaveNew();
      show();
    });
  }
  const { saidLine, saySaved } = useAnnounceSaved();
  const register = () =>
    newPatient.register(async (id, entry) => {
      shell.statusChanged();
      saySaved();
      const stored = await list.readStored(id, entry);
      // The user may be looking at another patient by now, or searching for one.
      const hasGoneOn = !latest.current.isNew || latest.current.search !== search;
      leaveForm(() => hasGoneOn || list.show(stored));
    });

  const pane = open.isNew ? (
    <NewPatientPane patient={newPatient} onSave={register} onCancel={() => guard(leaveForm)} />
  ) : (
    patient && (
      <OpenPatientPane
        {...props}
        list={list}
        open={open}
        patient={patient}
        record={record}
        billing={billing}
        hasTyping={hasTyping}
        guard={guard}
        onDraft={onDetailsDraft}
        onUp={() => backToList(open.leaveInvoice)}
      />
    )
  );

  return (
    <Page title="Patients">
      <Mailbox
        ref={mailbox}
        wide={work !== undefined && open.invoiceId !== null}
        label="Patients"
        leaving={leaving}
        items={items}
        view={[list.answered, order]}
        selected={open.isNew ? NEW : (patient?.id ?? null)}
        own={patient?.id ?? null}
        // A click on the open patient's own row changes nothing, so it doesn't ask about unsaved text.
        onSelect={id => {
          if (open.invoiceId === null && id === patient?.id) return;
          guard(() => open.open(id));
        }}
        toolbar={
          <>
            <SearchField
              label="Search patients"
              placeholder="Search by name or phone"
              value={search}
              data-is-searching={list.isSearching || undefined}
              onChange={event => {
                setSearch(event.target.value);
                list.forgetMissed();
              }}
              // The list shows the old results until the new ones arrive. The arrow keys must not open an old result.
              onKeyDown={event => leadsAlong(event) && search.trim() !== list.answered && event.preventDefault()}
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
        footer={`${count(list.rows.length, 'patient', 'patients')}${list.rows.length < LIST_LIMIT ? '' : ' · search for others'}`}
        nothingOpen="Choose a patient to see them (↑ ↓ moves)"
      >
        {pane}
      </Mailbox>
      {saidLine}
      {dialog}
    </Page>
  );
}

function EmptyList({ answered, canWrite }: { answered: string | null; canWrite: boolean }) {
  if (answered === null) return <Loading from="computer" />;
  if (answered === '') return `No patients yet.${canWrite ? ' Register the first one with New patient.' : ''}`;
  return `No patient matches “${answered}”.${canWrite ? ' Register them with New patient.' : ''}`;
}
