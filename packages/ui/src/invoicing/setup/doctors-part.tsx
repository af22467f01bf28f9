import type { InvoicingSetup, PatientInvoiceDoctor } from '@orvane/contracts';
import { DetailPane, FilterPills, Mailbox, type MailboxItem, Pill, RecordCard } from '@orvane/ui-kit';
import { useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { count } from '../../access/count.ts';
import { joined } from '../../access/joined.ts';
import type { ShellLink } from '../../access/shell-link.ts';
import { ListFilters } from '../../admin/kit/list-filters.tsx';
import { HistoryButton } from '../../admin/kit/record-history.tsx';
import type { AdminData } from '../../admin/kit/use-admin-data.ts';
import { useFormColumn } from '../../admin/kit/use-form-column.tsx';
import { useOpenRecord } from '../../admin/kit/use-open-record.ts';
import { useRecordGuard } from '../../admin/kit/use-record-guard.ts';
import { useRereadList } from '../../admin/kit/use-reread-list.ts';
import { PatientInvoiceDoctorForm } from './doctor-form.tsx';
import { countOf, DOCTOR_SHOW, type DoctorShow, listedDoctors } from './doctor-list.ts';

/** In the place of a doctor's id, while a new one is added. */
const NEW_DOCTOR = 'new';

type DoctorsPartProps = {
  api: Bridge;
  read: AdminData<InvoicingSetup>;
  shell: ShellLink;
  /** May see who changed a doctor. */
  seesHistory: boolean;
};

/** The doctors whom patients name, and reports print. They have no login. */
export function DoctorsPart({ api, read, shell, seesHistory }: DoctorsPartProps) {
  const { data, canChange, noteFailure, reload } = read;
  const doctors = data?.patientInvoiceDoctors ?? [];
  const { list, readAgain } = useRereadList(reload);

  const [words, setWords] = useState('');
  const [show, setShow] = useState<DoctorShow | null>(null);
  const listed = listedDoctors(doctors, { words, show });
  const { open: doctor, chosen, choose, hasTyping, onTyping } = useOpenRecord(doctors, listed);
  const [isNew, setNew] = useState(false);
  /** A chosen doctor whom the list leaves out now gives way to the first one, but never under typing. */
  function keepListed(view: { words: string; show: DoctorShow | null }) {
    if (!hasTyping && !listedDoctors(doctors, view).some(({ id }) => id === chosen)) choose(null);
  }
  function go(id: string | null) {
    setNew(id === NEW_DOCTOR);
    choose(id === NEW_DOCTOR ? null : id);
  }

  const { guard, formRound, onDraft, onRecordDraft, dialog } = useRecordGuard(shell, { hasTyping, onTyping });
  const { column, places, history } = useFormColumn({ api, record: isNew ? null : doctor, seesHistory });
  const form = { api, canChange, onFailure: noteFailure, ...places };
  // A new doctor's form outlives a lost connection: it can be saved once the server is back.
  const pane = isNew ? (
    <DetailPane title="New doctor">
      <PatientInvoiceDoctorForm
        {...form}
        onSaved={async () => {
          const again = await readAgain();
          go(null);
          return again !== null;
        }}
        onClose={() => go(null)}
        onDraft={onDraft}
      />
    </DetailPane>
  ) : (
    doctor && (
      <DetailPane
        key={doctor.id}
        title={`Edit ${doctor.name}`}
        card={<DoctorCard doctor={doctor} actions={history && <HistoryButton {...history} />} />}
      >
        <PatientInvoiceDoctorForm
          key={formRound}
          {...form}
          row={doctor}
          onSaved={async () => (await readAgain()) !== null}
          onClose={() => {}}
          onDraft={onRecordDraft}
        />
      </DetailPane>
    )
  );

  return (
    <>
      <Mailbox
        ref={list}
        label="Doctors"
        items={listed.map(rowOf)}
        selected={isNew ? NEW_DOCTOR : (doctor?.id ?? null)}
        // The open doctor's own row asks nothing of the typing in the form.
        onSelect={id => (isNew || id !== doctor?.id) && guard(() => go(id))}
        toolbar={
          <ListFilters
            label="Search doctors"
            placeholder="Search by name, phone or registration"
            words={words}
            onWords={next => {
              setWords(next);
              keepListed({ words: next, show });
            }}
          >
            <FilterPills
              label="Show"
              size="sm"
              items={DOCTOR_SHOW.map(item => ({ ...item, count: countOf(doctors, item.id) }))}
              active={show}
              onChange={next => {
                setShow(next);
                keepListed({ words, show: next });
              }}
            />
          </ListFilters>
        }
        {...(canChange && {
          add: { label: 'New doctor', onAdd: () => guard(() => go(NEW_DOCTOR)), place: 'list' as const },
        })}
        empty={doctors.length === 0 ? 'No doctors yet. Add one with New doctor.' : 'No doctor matches.'}
        footer={count(listed.length, 'doctor', 'doctors')}
        nothingOpen="Choose a doctor to see them (↑ ↓ moves)"
        {...(pane && column)}
      >
        {pane}
      </Mailbox>
      {dialog}
    </>
  );
}

function rowOf({ id, name, phone, hidden }: PatientInvoiceDoctor): MailboxItem {
  return {
    id,
    label: name,
    title: name,
    detail: phone || 'No phone',
    ...(hidden && { muted: true, status: <Pill>Hidden</Pill> }),
  };
}

function DoctorCard({ doctor, actions }: { doctor: PatientInvoiceDoctor; actions: React.ReactNode }) {
  const { name, qualification, phone, registrationNumber, hidden } = doctor;
  const line = joined(phone, registrationNumber && `Reg. ${registrationNumber}`);
  return (
    <RecordCard
      label="Doctor card"
      title={name}
      aside={qualification}
      line={line || 'No contact yet'}
      facts={[{ label: 'At the counter', value: hidden ? 'Hidden' : 'Offered' }]}
      actions={actions}
    />
  );
}
