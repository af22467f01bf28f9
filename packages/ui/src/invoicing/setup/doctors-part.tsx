import type { InvoicingSetup, PatientInvoiceDoctor } from '@orvane/contracts';
import { DetailPane, Mailbox, type MailboxItem, Pill, RecordCard } from '@orvane/ui-kit';
import { useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import type { ShellLink } from '../../frame/shell-link.ts';
import { ListFilters } from '../../records/list-filters.tsx';
import { HistoryButton } from '../../records/record-history.tsx';
import type { AdminData } from '../../records/use-admin-data.ts';
import { useFormColumn } from '../../records/use-form-column.tsx';
import { useRecordList } from '../../records/use-record-list.ts';
import { count } from '../../words/count.ts';
import { joined } from '../../words/joined.ts';
import { PatientInvoiceDoctorForm } from './doctor-form.tsx';
import { countOf, DOCTOR_SHOW, type DoctorShow, listedDoctors } from './doctor-list.ts';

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

  const [words, setWords] = useState('');
  const [show, setShow] = useState<DoctorShow | null>(null);
  const listed = listedDoctors(doctors, { words, show });
  const records = useRecordList({ shell, all: doctors, listed, reload });
  const { open: doctor, newId, go, readAgain } = records;
  const { column, places, history } = useFormColumn({ api, record: doctor, seesHistory });
  const form = { api, canChange, onFailure: noteFailure, ...places };
  // A new doctor's form outlives a lost connection: it can be saved once the server is back.
  const pane = newId ? (
    <DetailPane key={newId} title="New doctor">
      <PatientInvoiceDoctorForm
        {...form}
        newId={newId}
        onSaved={() => records.made(newId, readAgain(), () => go(null))}
        onCancel={() => go(null)}
        onDraft={records.onDraft}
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
          key={records.formRound}
          {...form}
          row={doctor}
          onSaved={async () => (await readAgain()) !== null}
          onCancel={() => {}}
          onDraft={records.onRecordDraft}
        />
      </DetailPane>
    )
  );

  return (
    <>
      <Mailbox
        {...records.rows}
        label="Doctors"
        items={listed.map(rowOf)}
        toolbar={
          <ListFilters
            label="Search doctors"
            placeholder="Search by name, phone or registration"
            words={words}
            onWords={next => {
              setWords(next);
              records.keepWithin(listedDoctors(doctors, { words: next, show }));
            }}
            show={{
              items: DOCTOR_SHOW,
              countOf: id => countOf(doctors, id),
              active: show,
              onChange(next) {
                setShow(next);
                records.keepWithin(listedDoctors(doctors, { words, show: next }));
              },
            }}
          />
        }
        {...(canChange && records.adding('New doctor'))}
        empty={doctors.length === 0 ? 'No doctors yet. Add one with New doctor.' : 'No doctor matches.'}
        footer={count(listed.length, 'doctor', 'doctors')}
        nothingOpen="Choose a doctor to see them (↑ ↓ moves)"
        {...(pane && column)}
      >
        {pane}
      </Mailbox>
      {records.leaveQuestion}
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
