/*
 * Shows the referring doctors as a searchable list, with a form for the open one. The search words
 * and the filter reduce the loaded doctors to the listed ones, and a selection hook works out from
 * these which doctor, or which new form, is open. The form gets its places in the side column from
 * a second hook, and its failures go back to the shared data through `noteFailure`.
 */
import type { InvoicingSetup, PatientInvoiceDoctor } from '@orvane/contracts';
import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { DetailPane, Mailbox, type MailboxItem, Pill, RecordCard } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { ListFilters } from '../../records/list-filters.tsx';
import { HistoryButton } from '../../records/record-history.tsx';
import type { AdminData } from '../../records/use-admin-data.ts';
import { useFormSideColumn } from '../../records/use-form-side-column.tsx';
import { useListSelectionAndForm } from '../../records/use-list-selection-and-form.ts';
import { count } from '../../words/count.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { PatientInvoiceDoctorForm } from './doctor-form.tsx';
import { countDoctors, DOCTOR_SHOW, type DoctorsView, filterDoctors, INITIAL_DOCTORS_VIEW } from './doctor-list.ts';

type DoctorsPartProps = {
  api: Bridge;
  read: AdminData<InvoicingSetup>;
  shell: ShellLink;
  /** Whether the user may see who changed a doctor. */
  seesHistory: boolean;
};

/** The list of doctors who refer patients. Their names are printed on reports, and they have no login. */
export function DoctorsPart({ api, read, shell, seesHistory }: DoctorsPartProps) {
  const { data, canChange, noteFailure, reload } = read;
  // Falls back to an empty list without data, so that the hooks below can still run on every
  // render, as React requires.
  const doctors = data?.patientInvoiceDoctors ?? [];

  const [view, setView] = useState(INITIAL_DOCTORS_VIEW);
  const listed = filterDoctors(doctors, view);
  // Holds the same doctors as `listed`, ordered by how well they match the search. It is used for
  // the selection, while the list on the page keeps the order of `listed`.
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ name, phone, registrationNumber }) => [
    name,
    phone,
    registrationNumber,
  ]);
  // `all` includes the doctors that the search or filter leaves out, `listed` has the closest
  // match first, and `within` has the order on the page. Don't swap the last two.
  const records = useListSelectionAndForm({
    shell,
    all: doctors,
    listed: closestFirst,
    search: view.words,
    within: listed,
    reload,
  });
  const { open: doctor, pane, go, readAgain } = records;
  const { column, places, history } = useFormSideColumn({ api, record: doctor, seesHistory, data });
  // Merges the change into the latest view, so choosing a filter keeps the search words and the
  // other way round. Both kinds of change are reported to the selection through `onSearch`.
  function look(change: Partial<DoctorsView>) {
    setView(before => ({ ...before, ...change }));
    records.onSearch();
  }
  // Without an open doctor the pane is for a new one, which has no card. The history button
  // appears only if the hook returned a history.
  const heading = doctor
    ? { title: `Edit ${doctor.name}`, card: <DoctorCard doctor={doctor} actions={history && <HistoryButton {...history} />} /> }
    : { title: 'New doctor' };

  // A changed `key` makes React discard the state below it. `formRound` therefore starts the form
  // afresh even when the pane stays the same.
  return (
    <>
      <Mailbox
        {...records.rows}
        label="Doctors"
        items={listed.map(rowOf)}
        view={view}
        toolbar={
          <ListFilters
            label="Search doctors"
            placeholder="Search by name, phone or registration"
            words={view.words}
            onWords={words => look({ words })}
            show={{
              items: DOCTOR_SHOW,
              // Counts in all doctors, not in the listed ones, so each number shows what the
              // filter would offer without a search.
              countOf: id => countDoctors(doctors, id),
              active: view.show,
              onChange: show => look({ show }),
            }}
          />
        }
        {...(canChange && records.adding('New doctor'))}
        empty={doctors.length === 0 ? 'No doctors yet. Add one with New doctor.' : 'No doctor matches.'}
        footer={count(listed.length, 'doctor', 'doctors')}
        nothingOpen="Choose a doctor to see them (↑ ↓ moves)"
        {...(pane && column)}
      >
        {pane && (
          <DetailPane key={pane} {...heading}>
            <PatientInvoiceDoctorForm
              key={records.formRound}
              api={api}
              row={doctor}
              canChange={canChange}
              onFailure={noteFailure}
              {...places}
              {...records.formOf(readAgain)}
              onCancel={() => go(null)}
            />
          </DetailPane>
        )}
      </Mailbox>
      {records.leaveQuestion}
      {records.saidLine}
    </>
  );
}

/**
 * An empty phone is replaced as well as a missing one. Hidden doctors stay in the list, but muted
 * and with a pill.
 */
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
  // The prefix is added only if there is a number, so an empty one doesn't leave a bare "Reg."
  // behind. With "TCMC 1122" the second part is "Reg. TCMC 1122".
  const line = joinWithDots(phone, registrationNumber && `Reg. ${registrationNumber}`);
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
