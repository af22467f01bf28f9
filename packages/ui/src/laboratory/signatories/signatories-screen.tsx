/*
 * Lists the departments, shows who signs for the open one and in which order, and keeps the list
 * of all signatories beside it. `read` loads the data, and `Departments` derives what it shows
 * from that data, the latest server answer and the filters. Changing a department's list goes
 * through `change`, which applies a function to a freshly read list of ids, sends the whole list
 * and shows the setup that comes back. Changing a signatory goes through the dialog or the
 * confirmation and ends in `readAgain`, which loads the data anew while keeping the same
 * department open.
 */
import type { ReportSetup } from '@orvane/contracts';
import { isPartOfName, sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { FilterPills, Mailbox, type MailboxItem, Notice, Page, Pill } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { type ChangeConfirmation, ConfirmChange } from '../../records/confirm-change.tsx';
import { ListFilters } from '../../records/list-filters.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useChange } from '../../records/use-change.ts';
import { useSelectedOrFirstRecord } from '../../records/use-selected-or-first-record.ts';
import { count } from '../../words/count.ts';
import { DepartmentSignatories } from './department-signatories.tsx';
import { SignatoryDialog } from './signatory-dialog.tsx';
import { SignatoryList } from './signatory-list.tsx';
import {
  addSignerLast,
  departmentsInUse,
  listDepartmentSignatoryIds,
  type Signatory,
  type SignersChange,
  signCount,
  type UsedDepartment,
} from './signing.ts';

const DEPARTMENT_PROBLEMS = { UNKNOWN_DEPARTMENT: 'The server does not know that department. Refresh and try again.' };

/**
 * The keys are the values of the filter and the texts are the labels of its pills. A further key
 * would also need a place in the list of pills and a case in `isShown`, which treats whatever
 * isn't `signed` as having no signatory.
 */
const DEPARTMENT_SHOW = { signed: 'Signed', none: 'No signatory' } as const;

type Show = keyof typeof DEPARTMENT_SHOW;

type SignatoriesBridge = Pick<
  Bridge,
  | 'getReportSetup'
  | 'listPatientInvoiceReportSignatories'
  | 'listPatientInvoiceReportSignatoryStaff'
  | 'listCatalogTests'
  | 'listDepartments'
  | 'setPatientInvoiceReportDepartmentSignatories'
  | 'savePatientInvoiceReportSignatory'
>;

/**
 * Sends the five requests at the same time. If the setup, the signatories or the staff can't be
 * read, the whole read fails, while the tests and the departments have fallbacks.
 */
async function read(api: SignatoriesBridge) {
  const [setup, signatories, staff, tests, departments] = await Promise.all([
    api.getReportSetup(),
    api.listPatientInvoiceReportSignatories(),
    api.listPatientInvoiceReportSignatoryStaff(),
    // Some users who manage the lab's settings aren't allowed to read its catalog. The screen then works without the tests.
    api.listCatalogTests().catch(() => null),
    api.listDepartments().catch(() => []),
  ]);
  // Without the tests, the departments come from the report setup and a code also serves as the
  // name, so `HAEM` is listed as "HAEM". An empty list of tests is not that case: it still goes
  // through `departmentsInUse`.
  const used = tests ? departmentsInUse(tests, departments) : setup.departments.map(({ code }) => ({ code, name: code }));
  // The code doubles as `id`, so the values given to `choose` and `stayAt` below are department
  // codes.
  return { setup, signatories, staff, departments: used.map(department => ({ ...department, id: department.code })) };
}

type Signing = Awaited<ReturnType<typeof read>>;

type PatientInvoiceReportSignatoriesScreenProps = {
  api: SignatoriesBridge;
  loggedInOffline: boolean;
  shell: ShellLink;
};

/** Sets who signs the reports of each department, and in which order. */
export function PatientInvoiceReportSignatoriesScreen(props: PatientInvoiceReportSignatoriesScreenProps) {
  const { api, loggedInOffline, shell } = props;
  // This hook has to stay above the early return, because React needs the same hooks in the same
  // order on each render.
  const admin = useAdminData(shell, loggedInOffline, () => read(api));
  if (loggedInOffline) {
    return (
      <Page title="Signatories">
        <Notice tone="problem">Signatories need the internet. Log out and log in online to see or change them.</Notice>
      </Page>
    );
  }
  const { data } = admin;
  return (
    <Page title="Signatories">
      <ServerList read={admin} loggedInOffline={false} what="Signatories">
        {data && <Departments {...props} data={data} admin={admin} />}
      </ServerList>
    </Page>
  );
}

type DepartmentsProps = PatientInvoiceReportSignatoriesScreenProps & {
  data: Signing;
  /**
   * `data` is taken out because it is passed as a separate prop that can't be missing.
   * `Departments` therefore needs no loading case.
   */
  admin: Omit<ReturnType<typeof useAdminData<Signing>>, 'data'>;
};

function Departments({ api, shell, data, admin: { canChange, reload, noteFailure } }: DepartmentsProps) {
  const { signatories, staff, departments } = data;
  // The setup that the server returned after the last change. It is shown until `data` is loaded again.
  const [answer, setAnswer] = useState<{ to: Signing; setup: ReportSetup } | null>(null);
  // The answer counts as long as `data` is the very object it was made against. `read` builds a
  // new object each time, so a reload outdates the answer without anyone having to clear it.
  const setup = answer?.to === data ? answer.setup : data.setup;
  const { run, busy, problem, setProblem } = useChange(noteFailure, DEPARTMENT_PROBLEMS);

  const [search, setSearch] = useState('');
  // Null means that departments with and without signatories are both shown.
  const [show, setShow] = useState<Show | null>(null);
  // Null means that the dialog is closed, `{ id: null }` that it adds a new signatory, and an `id`
  // with a value that it edits that one.
  const [editing, setEditing] = useState<{ id: string | null } | null>(null);
  const [confirmation, setConfirmation] = useState<ChangeConfirmation | null>(null);

  // Compares two yes-or-no answers. With 0 signatories, `signed` gives true === false, so the
  // department is hidden, and `none` gives false === false, so it is shown.
  const isShown = (as: Show, { code }: UsedDepartment) =>
    (as === 'signed') === listDepartmentSignatoryIds(setup, code).length > 0;
  const shown = departments
    .filter(department => show === null || isShown(show, department))
    .filter(({ name, code }) => isPartOfName(search, [`${name} ${code}`]));
  // This order goes to the hook that picks the open department. The visible list keeps the order
  // of `shown`.
  const closest = sortExactNamesFirst(shown, search, ({ name, code }) => [name, code]);
  const { open, choose, stayAt, onSearch } = useSelectedOrFirstRecord(departments, closest, search, shown);
  // The setup may have no entry for the open department. It then has no signatories, just as when
  // no department is open.
  const signers = setup.departments.find(({ code }) => code === open?.code)?.patientInvoiceReportSignatories ?? [];

  function readAgain() {
    // Keeps the department open even if the filter now hides it. Otherwise another department would open, and the user's next
    // click would change that one.
    if (open) stayAt(open.code);
    // The promise is handed on so that "Bring back" can wait for the reload before its `run` ends.
    return reload();
  }

  // Takes a function instead of a finished list, so that the step can be applied to what the
  // server has by then. If Bijoy is moved up while the server's list has become 701, 712, 714,
  // 799, then 701, 714, 712, 799 is sent and the newcomer is kept.
  const change = (code: string, to: SignersChange) =>
    run(async () => {
      // Comes before the requests, because the first signatory takes a department out of the
      // filter "No signatory" as soon as the answer is shown.
      stayAt(code);
      // The request replaces the whole list. So the change is made on the server's current list, which may have new signatories
      // from another computer.
      const now = listDepartmentSignatoryIds(await api.getReportSetup(), code);
      const changed = await api.setPatientInvoiceReportDepartmentSignatories(code, to(now));
      // `data` is the object from the render in which the change began. If newer data was loaded
      // meanwhile, this answer doesn't match it and the newer data is shown.
      setAnswer({ to: data, setup: changed });
    });

  // Builds the question without sending anything. The request sits in `run`, for `ConfirmChange`
  // to start, and the reload follows through its `onDone`.
  const retirementOf = ({ id, name }: Signatory): ChangeConfirmation => ({
    title: `Retire ${name}?`,
    explanation: 'They can’t sign new reports. They stay for the reports they already signed, and you can bring them back.',
    confirmLabel: 'Retire signatory',
    needsReason: false,
    run: () => api.savePatientInvoiceReportSignatory({ id, retired: true }),
  });

  // Looked up again on each render, so a dialog that stays open after "Bring back" shows the
  // reloaded record. It is null for a new signatory.
  const edited = signatories.find(({ id }) => id === editing?.id) ?? null;
  const closeDialog = () => setEditing(null);
  return (
    <>
      <Mailbox
        narrow
        label="Departments"
        items={shown.map(department => rowOf(department, listDepartmentSignatoryIds(setup, department.code).length))}
        view={[search, show]}
        selected={open?.code ?? null}
        onSelect={code => {
          // The problem belongs to the department whose change failed. Left in place, it would
          // appear on the card of the next one.
          setProblem(null);
          choose(code);
        }}
        empty={departments.length === 0 ? 'No department has a test enabled yet.' : 'No department matches.'}
        nothingOpen="Choose a department to see who signs it (↑ ↓ moves)"
        footer={count(shown.length, 'department', 'departments')}
        toolbar={
          <ListFilters
            label="Search departments"
            placeholder="Search by name or code"
            words={search}
            onWords={words => {
              // A new search or filter also calls `onSearch`, after which a department that was
              // kept open against the filter can give way to a matching one.
              setSearch(words);
              onSearch();
            }}
          >
            <FilterPills
              label="Show"
              size="sm"
              items={(['signed', 'none'] as const).map(id => ({
                id,
                label: DEPARTMENT_SHOW[id],
                count: departments.filter(department => isShown(id, department)).length,
              }))}
              active={show}
              onChange={id => {
                setShow(id);
                onSearch();
              }}
            />
          </ListFilters>
        }
        side={
          <SignatoryList
            signatories={signatories}
            setup={setup}
            departments={departments}
            department={open}
            canChange={canChange}
            busy={busy}
            onNew={() => setEditing({ id: null })}
            onEdit={({ id }) => setEditing({ id })}
            onAdd={({ id }) => open && change(open.code, addSignerLast(id))}
          />
        }
      >
        {open && (
          <DepartmentSignatories
            key={open.code}
            department={open}
            signers={signers}
            canMove={canChange && !busy}
            problem={problem}
            onChange={to => change(open.code, to)}
          />
        )}
      </Mailbox>
      {editing && (
        <SignatoryDialog
          key={editing.id}
          api={api}
          signatory={edited}
          signatories={signatories}
          staff={staff}
          setup={setup}
          departments={departments}
          canChange={canChange}
          busy={busy}
          onSaved={() => {
            closeDialog();
            readAgain();
          }}
          onCancel={closeDialog}
          onDraft={shell.reportDraft}
          onFailure={noteFailure}
          onRetire={() => {
            // The edit dialog closes before the question opens, so the two don't lie on top of
            // each other. `edited` still holds the signatory here, because the new state takes
            // effect with the next render.
            closeDialog();
            if (edited) setConfirmation(retirementOf(edited));
          }}
          onBringBack={() =>
            run(async () => {
              if (edited) await api.savePatientInvoiceReportSignatory({ id: edited.id, retired: false });
              await readAgain();
            })
          }
        />
      )}
      <ConfirmChange
        confirmation={confirmation}
        onClose={() => setConfirmation(null)}
        onDone={readAgain}
        onDraft={shell.reportDraft}
        onFailure={noteFailure}
      />
    </>
  );
}

/**
 * `signers` is a number, not a list. Above 0, `status` is `false`, for which React draws nothing.
 */
const rowOf = ({ code, name }: UsedDepartment, signers: number): MailboxItem => ({
  id: code,
  label: name,
  title: name,
  detail: signCount(signers),
  status: signers === 0 && <Pill tone="late">No signatory</Pill>,
});
