/*
 * Loads the staff and roles together and shows them as a list with a pane for the open person. One
 * `view` state holds the search words, the filter and the order, and the rows are worked out from
 * it and the loaded staff on each render. `useListSelectionAndForm` tracks which person is open
 * and supplies the form's props. The dialogs sit outside the list, each with its own state, and a
 * saved change from them or from the form goes through `changed`, which reads the staff again. A
 * temporary password is held until the confirmation dialog has closed.
 */
import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import { localParts, sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, Mailbox, type MailboxItem, Page, Pill } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useLabTimeZone } from '../../reading/lab-time-zone.ts';
import { type ChangeConfirmation, ConfirmChange } from '../../records/confirm-change.tsx';
import { ListFilters } from '../../records/list-filters.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useFormSideColumn } from '../../records/use-form-side-column.tsx';
import { useListSelectionAndForm } from '../../records/use-list-selection-and-form.ts';
import { count } from '../../words/count.ts';
import { dayMonthAndYear } from '../../words/time-text.ts';
import { nullIfForbidden } from '../null-if-forbidden.ts';
import { useSecretShownAfterDialog } from '../use-secret-shown-after-dialog.ts';
import { ADD_FROM_ANOTHER_LAB, AddFromAnotherLabForm } from './add-from-another-lab.tsx';
import { LoginForm } from './login-form.tsx';
import { PersonActions } from './person-actions.tsx';
import { PersonPane } from './person-pane.tsx';
import { StaffForm } from './staff-form.tsx';
import { countStaffByStatus, listedStaff, rowDetail, SHOW_ITEMS, SORTS, type StaffView } from './staff-list.ts';
import { PROBLEMS } from './staff-problems.ts';
import { type TemporaryPassword, TemporaryPasswordDialog } from './temporary-password.tsx';

/**
 * `loggedInOffline` removes the button for adding from another lab, whereas a false `canChange`
 * only disables it.
 */
export type StaffScreenProps = {
  api: Bridge;
  loggedInOffline: boolean;
  shell: ShellLink;
  /** The staff id of the logged-in user. */
  selfId: string;
  /**
   * Only passed on to the pane and the person's actions; nothing in this screen itself depends on
   * it.
   */
  companyAdmin: boolean;
  seesHistory?: boolean;
};

/** Loads the lab's roles. Returns null for a user who may manage staff but not see roles. */
export const readStaffRoles = (api: Pick<Bridge, 'listStaffRoles'>): Promise<StaffRoleSummary[] | null> =>
  nullIfForbidden(api.listStaffRoles());

/** The screen for the lab's staff: who works at the lab, how they log in, and which roles they have. */
export function StaffScreen({ api, loggedInOffline, shell, selfId, companyAdmin, seesHistory = false }: StaffScreenProps) {
  const load = async () => {
    // Both requests run at once. A refusal to show the roles becomes null and the staff still
    // load, but any other error from either request fails the whole load.
    const [staff, roles] = await Promise.all([api.listStaff(), readStaffRoles(api)]);
    return { staff, roles };
  };
  const read = useAdminData(shell, loggedInOffline, load, PROBLEMS);
  const { data, canChange, noteFailure } = read;
  // Until data has arrived the staff are an empty list and the roles null, so null roles can mean
  // either "not loaded yet" or "not permitted".
  const { staff = [], roles = null } = data ?? {};
  // UTC stands in while the lab's time zone isn't known, so a deactivation close to midnight can
  // show a neighbouring day until then.
  const timeZone = useLabTimeZone(api) ?? 'UTC';

  const [view, setView] = useState<StaffView>({ show: 'active', words: '', order: 'name' });
  // Merges into the latest state, so typing in the search keeps the chosen filter and order.
  const look = (change: Partial<StaffView>) => setView(before => ({ ...before, ...change }));
  const listed = listedStaff(staff, view);
  // This order goes only to the selection hook. The rows on screen are built from `listed` and
  // keep the order chosen in the sort menu.
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ name, username }) => [name, username]);
  const records = useListSelectionAndForm({ shell, all: staff, listed: closestFirst, search: view.words, reload: read.reload });
  // `pane` decides whether the pane is shown, and `person` who is in it. For a new staff member
  // there is a pane but no person, so the form appears without `PersonActions`.
  const { open: person, pane, go, guard, readAgain } = records;

  // Holds the person for whom the login dialog was opened, so the dialog doesn't depend on the
  // current selection.
  const [givingLogin, giveLogin] = useState<StaffSummary | null>(null);
  const [isAdding, setAdding] = useState(false);
  const [confirmation, setConfirmation] = useState<ChangeConfirmation | null>(null);
  // `PersonActions` hands the password over with `take`. While `confirmation` is set it is only
  // stored; once that becomes null, the hook moves it to `shown` and `TemporaryPasswordDialog`
  // opens.
  const temporary = useSecretShownAfterDialog<TemporaryPassword>(confirmation !== null);
  /** Closes the dialogs after the server has saved a change, and reloads the staff. */
  function changed() {
    // The form, both dialogs and the confirmation share this function, so it resets both states
    // whichever of them saved. The confirmation is cleared by its own `onClose`.
    giveLogin(null);
    setAdding(false);
    return readAgain();
  }

  const { column, places, history } = useFormSideColumn({ api, record: person, seesHistory, data });
  // Active staff other than the open person, by name. With Asha active, Ben deactivated and
  // Chandra open, only Asha is left; with nobody open, no active person is left out. `filter`
  // makes a new array, so `sort` doesn't reorder the loaded staff.
  const others = staff
    .filter(one => one.deactivatedAt === null && one.id !== person?.id)
    .sort((a, b) => a.name.localeCompare(b.name));

  return (
    <Page
      title="Staff"
      actions={
        !loggedInOffline && (
          <Button size="sm" variant="soft" disabled={!canChange} onClick={() => guard(() => setAdding(true))}>
            {ADD_FROM_ANOTHER_LAB}
          </Button>
        )
      }
    >
      <ServerList read={read} loggedInOffline={loggedInOffline} what="Staff">
        <Mailbox
          {...records.rows}
          label="Staff"
          items={listed.map(one => rowOf(one, roles, timeZone))}
          view={view}
          toolbar={
            <ListFilters
              label="Search staff"
              placeholder="Search by name, title or login"
              words={view.words}
              onWords={words => look({ words })}
              show={{
                items: SHOW_ITEMS,
                // Counts over all loaded staff rather than `listed`, so the numbers beside the
                // filters don't change as the user types.
                countOf: id => countStaffByStatus(staff, id),
                active: view.show,
                onChange: show => look({ show }),
              }}
            />
          }
          sort={{ value: view.order, options: SORTS, onChange: order => look({ order }) }}
          {...(canChange && records.adding('New staff member'))}
          empty={staff.length === 0 ? 'Nobody yet. Add someone with New staff member.' : 'Nobody matches.'}
          footer={count(listed.length, 'person', 'people')}
          nothingOpen="Choose someone to see them (↑ ↓ moves)"
          {...(pane && column)}
        >
          {pane && (
            <PersonPane
              key={pane}
              person={person}
              roles={roles}
              companyAdmin={companyAdmin}
              history={history}
              actions={
                person && (
                  <PersonActions
                    person={person}
                    isSelf={person.id === selfId}
                    companyAdmin={companyAdmin}
                    canChange={canChange}
                    stepOn={step => records.stepOn(person.id, step)}
                    onLogin={() => giveLogin(person)}
                    onConfirm={setConfirmation}
                    onTemporary={temporary.take}
                    api={api}
                  />
                )
              }
            >
              <StaffForm
                key={records.formRound}
                {...places}
                {...records.formOf(changed)}
                person={person}
                staffRoles={roles}
                api={api}
                canChange={canChange}
                onClose={() => go(null)}
                onFailure={noteFailure}
                people={others}
              />
            </PersonPane>
          )}
        </Mailbox>
      </ServerList>
      {records.leaveQuestion}
      {records.saidLine}
      {givingLogin && (
        <LoginForm
          person={givingLogin}
          api={api}
          onSaved={changed}
          onClose={() => giveLogin(null)}
          onDraft={shell.reportDraft}
          onFailure={noteFailure}
        />
      )}
      {isAdding && (
        <AddFromAnotherLabForm
          staffRoles={roles}
          api={api}
          onAdded={added => {
            // When `go` runs, `staff` is still the list loaded before the addition. `changed` then
            // closes the dialog and reads the list again.
            go(added.id);
            changed();
          }}
          onClose={() => setAdding(false)}
          onDraft={shell.reportDraft}
          onFailure={noteFailure}
        />
      )}
      <ConfirmChange
        confirmation={confirmation}
        specific={PROBLEMS}
        onClose={() => setConfirmation(null)}
        onDone={changed}
        onDraft={shell.reportDraft}
        onFailure={noteFailure}
      />
      <TemporaryPasswordDialog temporary={temporary.shown} onClose={temporary.forget} />
    </Page>
  );
}

/**
 * Builds one row of the list. For active staff the spread of `false` adds nothing, so `muted` and
 * `status` are absent. The day of deactivation is taken in the lab's time zone: 20:00 UTC on 1
 * March is already 2 March in a lab at +05:30.
 */
function rowOf(person: StaffSummary, roles: readonly StaffRoleSummary[] | null, timeZone: string): MailboxItem {
  const { id, name, deactivatedAt } = person;
  return {
    id,
    label: name,
    title: name,
    detail: rowDetail(person, roles),
    ...(deactivatedAt !== null && {
      muted: true,
      status: (
        <span title={`Deactivated ${dayMonthAndYear(localParts(deactivatedAt, timeZone))}`}>
          <Pill>Deactivated</Pill>
        </span>
      ),
    }),
  };
}
