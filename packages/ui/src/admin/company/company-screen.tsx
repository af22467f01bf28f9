/*
 * Shows the company's labs and company admins from one server read, and runs the changes to both.
 * A lab is added or renamed inside its table row: `edit` holds the draft, and `saveLab` decides
 * which request it needs, if any. An admin is added in a dialog, while the actions in the admin
 * rows ask through one shared confirmation. A temporary password from either way waits in
 * `temporary` until those dialogs have closed. After a change the data is read again instead of
 * being patched here, and for labs the parent is told too.
 */
import type { Bridge } from '@orvane/requests';
import { Button, DataTable, Hint, Page, Section } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { CellText } from '../../records/cells.tsx';
import { type ChangeConfirmation, ConfirmChange } from '../../records/confirm-change.tsx';
import { AddButton } from '../../records/inline-list.tsx';
import { ReadState } from '../../records/read-state.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useInlineEdit } from '../../records/use-inline-edit.tsx';
import { useMakeOnce } from '../../records/use-make-once.ts';
import { type TemporaryPassword, TemporaryPasswordDialog } from '../staff/temporary-password.tsx';
import { useSecretShownAfterDialog } from '../use-secret-shown-after-dialog.ts';
import { AddCompanyAdmin } from './add-company-admin.tsx';
import { companyAdminActions } from './company-admin-actions.tsx';
import { companyAdminColumns, labColumns } from './company-columns.tsx';
import { PROBLEMS } from './company-problems.ts';

const NAME_MAX = 100;

const LABS_HINT =
  'Each lab is separate: its own computers, staff, tests, prices, letterhead, clients and reports. A new lab starts empty, and every company admin can log in there: switch to it with the lab picker to set it up.';
const ADMINS_HINT = 'Company admins log in with the same username and password at every lab. Lab staff can’t see or change them.';

type CompanyScreenProps = {
  api: Bridge;
  loggedInOffline: boolean;
  shell: ShellLink;
  /** The id of the lab that this computer belongs to. */
  homeLabId: string | null;
  /**
   * The lab whose data the user manages online. Company admins can choose another lab than the one to which this computer
   * belongs. Null while the user is offline.
   */
  actingLabId: string | null;
  /** Called after a lab was added or renamed, so that the lab picker reloads its list. */
  onLabsChanged: () => void;
};

/** The screen with the company's labs, and with the company admins, who work in all of them. */
export function CompanyScreen({ api, loggedInOffline, shell, homeLabId, actingLabId, onLabsChanged }: CompanyScreenProps) {
  // Both tables come from this one read, so a single `reload` refreshes them together, whichever
  // of them was changed.
  const read = useAdminData(shell, loggedInOffline, api.getCompany, PROBLEMS);
  const { data, canChange, reload, noteFailure } = read;
  const [isAdding, setAdding] = useState(false);
  // The question being asked, together with the request to run when it is confirmed. Null means
  // that no question is open.
  const [confirmation, setConfirmation] = useState<ChangeConfirmation | null>(null);
  // The argument is true while another dialog is open. A password taken during that time is shown
  // only once it turns false, so two dialogs never compete.
  const temporary = useSecretShownAfterDialog<TemporaryPassword>(isAdding || confirmation !== null);

  const edit = useInlineEdit<{ name: string }>({
    canChange,
    onDraft: shell.reportDraft,
    onFailure: noteFailure,
    problems: PROBLEMS,
  });
  // Ties the attempts to make a lab to one opening of the new row through `newId`. A retry in that
  // row can find the lab that a lost answer left behind, while a row opened later starts afresh.
  const makeOnce = useMakeOnce(data?.labs ?? null, edit.open?.newId);
  // Undefined for a new lab, because its key is null and matches no id. The row label and
  // `saveLab` both use this to tell adding from renaming.
  const edited = data?.labs.find(({ id }) => id === edit.open?.key);
  // Creates, renames or sends nothing, always with the trimmed name. For example, “Backwater Lab ”
  // typed over “Backwater Lab” trims to the same name, so it returns without a request and still
  // counts as saved.
  async function saveLab(typed: string) {
    const name = typed.trim();
    if (!edited) {
      await makeOnce({
        // Asks the server again instead of using `data`, which was read before the attempt and
        // can't contain a lab whose answer was lost.
        list: async () => (await api.getCompany()).labs,
        // Decides what a retry does with the lab it finds. If “Hill Lab” was made and the user
        // retries with the same name, nothing is left to send; with “Hill View Lab” the names
        // differ, so `change` renames it.
        isSent: lab => lab.name === name,
        make: () => api.createLab(name),
        change: ({ id }) => api.renameLab(id, name),
      });
    } else if (name !== edited.name) await api.renameLab(edited.id, name);
  }
  // Falsy while no row is being edited, which is why the table receives `edit` through a
  // conditional spread.
  const rowEdit =
    edit.draft &&
    edit.rowEdit({
      label: edited ? `Rename ${edited.name}` : 'New lab',
      cells: {
        lab: (
          <CellText
            label="Lab name"
            value={edit.draft.name}
            maxLength={NAME_MAX}
            onChange={event => edit.set({ name: event.target.value })}
          />
        ),
      },
      // Checks the draft, sends it, then runs the last function once that has succeeded. A text
      // from the check stops the save and null lets it go on.
      onSave: () =>
        edit.save(
          ({ name }) => (name.trim() === '' ? 'Enter the lab’s name.' : null),
          ({ name }) => saveLab(name),
          () => {
            // The lab picker keeps its own list, so reloading this screen alone would leave the
            // old name there.
            reload();
            onLabsChanged();
          },
        ),
    });

  return (
    <Page title="Labs">
      <div className="grid gap-3">
        <ReadState read={read} loggedInOffline={loggedInOffline} what="Labs and company admins" />
        {data && (
          <div className="grid items-start gap-x-4 gap-y-6 xl:grid-cols-2">
            <Part
              title="Labs"
              hint={LABS_HINT}
              line="Each lab has its own staff, tests, prices, patients, invoices and books. Company admins work in every lab."
              action={
                <AddButton disabled={!canChange} onClick={() => edit.begin(null, { name: '' })}>
                  Add lab
                </AddButton>
              }
            >
              <DataTable
                label="Labs"
                columns={labColumns(homeLabId, actingLabId)}
                rows={data.labs}
                rowKey={({ id }) => id}
                empty="No labs."
                fill={false}
                {...(rowEdit && { edit: rowEdit })}
                actions={({ id, name }) => (
                  <Button size="xs" aria-label={`Rename ${name}`} disabled={!canChange} onClick={() => edit.begin(id, { name })}>
                    Rename
                  </Button>
                )}
              />
            </Part>
            <Part
              title="Company admins"
              hint={ADMINS_HINT}
              line="They log in with one username and password at every lab. Lab staff can’t see or change them."
              action={
                <AddButton disabled={!canChange} onClick={() => setAdding(true)}>
                  Add company admin
                </AddButton>
              }
            >
              <DataTable
                label="Company admins"
                columns={companyAdminColumns}
                rows={data.companyAdmins}
                rowKey={({ staffId }) => staffId}
                empty="No company admins."
                fill={false}
                actions={companyAdminActions({ api, canChange, onConfirm: setConfirmation, onTemporary: temporary.take })}
              />
            </Part>
          </div>
        )}
      </div>
      {isAdding && (
        <AddCompanyAdmin
          api={api}
          onClose={() => setAdding(false)}
          onMade={made => {
            // The password moves into this component's state before the dialog that received it is
            // removed. It appears once `isAdding` is false.
            temporary.take(made);
            setAdding(false);
            reload();
          }}
          onDraft={shell.reportDraft}
          onFailure={noteFailure}
        />
      )}
      <ConfirmChange
        confirmation={confirmation}
        specific={PROBLEMS}
        onClose={() => setConfirmation(null)}
        onDone={reload}
        onDraft={shell.reportDraft}
        onFailure={noteFailure}
      />
      <TemporaryPasswordDialog temporary={temporary.shown} onClose={temporary.forget} />
    </Page>
  );
}

type PartProps = { title: string; hint: string; line: string; action: ReactNode; children: ReactNode };

/**
 * Lays out one of the two tables under its title, hint and line of text. The title also names the
 * group around the action, such as “Labs actions”, so that screen readers can tell the two groups
 * apart.
 */
function Part({ title, hint, line, action, children }: PartProps) {
  return (
    <Section
      title={title}
      hint={<Hint label={title}>{hint}</Hint>}
      actions={
        <div role="group" aria-label={`${title} actions`}>
          {action}
        </div>
      }
    >
      {/* At this window width, the text above one of the two tables needs two lines. Both texts reserve two lines, so that the
          tables start at the same height. */}
      <p className="mb-2 text-small text-muted xl:max-2xl:min-h-9">{line}</p>
      {children}
    </Section>
  );
}
