/*
 * Shows the staff roles as a searchable list with one role open beside it, and lets a user make,
 * edit and remove them. Loaded roles pass through the view state, which filters and sorts them,
 * and the result goes both to the rows on screen and to the selection hook that decides which role
 * is open. The form sends its own requests and reports back through `saved`, while a removal waits
 * in a confirmation until the dialog runs it. Both paths end in reading the roles again, and both
 * pass their failures to the same `noteFailure`.
 */
import type { StaffRoleSummary } from '@orvane/contracts';
import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, DetailPane, Fact, Facts, Mailbox, Notice, Page, Section } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { type ChangeConfirmation, ConfirmChange } from '../../records/confirm-change.tsx';
import { ListFilters } from '../../records/list-filters.tsx';
import { HistoryButton } from '../../records/record-history.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useFormSideColumn } from '../../records/use-form-side-column.tsx';
import { useListSelectionAndForm } from '../../records/use-list-selection-and-form.ts';
import { count } from '../../words/count.ts';
import { nullIfForbidden } from '../null-if-forbidden.ts';
import { RoleCard } from './role-card.tsx';
import {
  countShownRoles,
  EVERY_ROLE,
  filterAndSortRoles,
  groupStaffNamesByRole,
  joinPermissionLabels,
  limitsText,
  type RolesView,
  rowDetail,
  SHOW_ITEMS,
  sortsFor,
} from './role-list.ts';
import { PROBLEMS } from './role-problems.ts';
import { StaffRoleForm } from './staff-role-form.tsx';
import type { SavedRole } from './use-role-form.ts';

export type StaffRolesScreenProps = {
  api: Bridge;
  loggedInOffline: boolean;
  shell: ShellLink;
  /** The permissions of the logged-in user. */
  heldPermissions: readonly string[];
  /**
   * Leaving this out counts as false.
   */
  seesHistory?: boolean;
};

/**
 * A new role gets the form even when `canChange` is false. An existing role falls back to plain
 * facts only when changes are barred and nothing is typed.
 */
export function StaffRolesScreen({ api, loggedInOffline, shell, heldPermissions, seesHistory = false }: StaffRolesScreenProps) {
  const load = async () => {
    // Both requests start together. Staff may be closed to a user who can still read roles, so
    // that refusal becomes null and the roles still load.
    const [roles, staff] = await Promise.all([api.listStaffRoles(), nullIfForbidden(api.listStaff())]);
    // A null `holders` means the staff can't be seen, which differs from a map without a given
    // role, where nobody has it. Keep the two apart: null also takes away the filter by holders in
    // the toolbar.
    return { roles, holders: staff && groupStaffNamesByRole(staff) };
  };
  const read = useAdminData(shell, loggedInOffline, load, PROBLEMS);
  const { data, canChange, noteFailure } = read;
  // Before the first load there is no data, so the rest of the screen works with an empty list and
  // unknown holders.
  const { roles = [], holders = null } = data ?? {};

  const [view, setView] = useState(EVERY_ROLE);
  const listed = filterAndSortRoles(roles, holders, view);
  // There are two orders on purpose. The rows and the footer count use `listed`, in the order the
  // user picked, while the selection hook also gets this one, where a role whose name is exactly
  // the search words comes first.
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ name }) => [name]);
  const records = useListSelectionAndForm({
    shell,
    all: roles,
    listed: closestFirst,
    search: view.words,
    within: listed,
    reload: read.reload,
  });
  const { open: role, pane, choose, go, readAgain } = records;
  // Each change of search words, filter or order goes through here, because the selection has to
  // hear of it as well. The patch is merged into the latest view: `look({ words: 'lab' })` leaves
  // `show` and `order` as they were.
  function look(change: Partial<RolesView>) {
    setView(before => ({ ...before, ...change }));
    records.onSearch();
  }

  // The id ties the note to one role, so it shows only while that role is open. It is held here
  // and not in the form, because a new `formRound` mounts a fresh form, which would lose it.
  const [withoutLimits, setWithoutLimits] = useState<{ id: string; note: string } | null>(null);
  const links = records.formOf(readAgain, () => setView(EVERY_ROLE));
  // Here `role` is still the role open on the screen, null while a new one is being made; the
  // saved role is unpacked into `id` and `name`. Say role A carries the note: renaming A gives 'as
  // they were' and keeps it, saving A's limits clears it, and so does making another role without
  // a refusal.
  function saved({ role: { id, name }, limits }: SavedRole) {
    // Only a new role arrives with an object here. When the limits of an existing role are
    // refused, the form's save throws instead and `saved` isn't called.
    if (typeof limits === 'object') {
      const note = `${name} was made, but its limits were not set: ${limits.refused} It has no discount or refund limit until they are.`;
      setWithoutLimits({ id, note });
    } else if (!role || (limits === 'saved' && withoutLimits?.id === id)) setWithoutLimits(null);
    // The form waits for this result and marks its values as saved only if it is true, so the
    // promise must be returned.
    return links.onSaved({ id });
  }

  const [confirmation, setConfirmation] = useState<ChangeConfirmation | null>(null);
  // Opens the question and sends nothing yet. The request is wrapped in `run`, so that it starts
  // only when the dialog calls it.
  const remove = ({ id, name }: StaffRoleSummary) =>
    setConfirmation({
      title: `Remove ${name}?`,
      explanation: 'It can’t be given to anyone afterwards. A role can only be removed once nobody has it.',
      confirmLabel: 'Remove role',
      needsReason: false,
      danger: true,
      run: () => api.deleteStaffRole(id),
    });

  const { column, places, history } = useFormSideColumn({ api, record: role, seesHistory, data });
  // A null role stands for a new one. With nothing open the role is null too, but then `pane` is
  // empty and this heading isn't drawn.
  const heading = role
    ? {
        title: role.name,
        card: (
          <RoleCard
            role={role}
            holders={holders && (holders.get(role.id) ?? [])}
            actions={
              <>
                {history && <HistoryButton {...history} />}
                <Button size="sm" variant="danger" disabled={!canChange} onClick={() => remove(role)}>
                  Remove
                </Button>
              </>
            }
          />
        ),
      }
    : { title: 'New role', facts: 'Not saved yet' };

  return (
    <Page title="Roles">
      <ServerList read={read} loggedInOffline={loggedInOffline} what="Roles">
        <Mailbox
          {...records.rows}
          label="Roles"
          items={listed.map(one => ({ id: one.id, label: one.name, title: one.name, detail: rowDetail(one, holders) }))}
          view={view}
          toolbar={
            <ListFilters
              label="Search roles"
              placeholder="Search by role or permission"
              words={view.words}
              onWords={words => look({ words })}
              show={
                holders
                  ? {
                      items: SHOW_ITEMS,
                      // Counts over all loaded roles and not over `listed`, so the numbers beside
                      // the filters don't shrink as the user types a search.
                      countOf: id => countShownRoles(roles, id, holders),
                      active: view.show,
                      onChange: show => look({ show }),
                    }
                  : undefined
              }
            />
          }
          sort={{ value: view.order, options: sortsFor(holders), onChange: order => look({ order }) }}
          {...(canChange && records.adding('New role'))}
          empty={roles.length === 0 ? 'No roles yet. Make one with New role.' : 'No role matches.'}
          footer={count(listed.length, 'role', 'roles')}
          nothingOpen="Choose a role to see it (↑ ↓ moves)"
          {...(pane && column)}
        >
          {pane && (
            <DetailPane key={pane} {...heading}>
              {role && withoutLimits?.id === role.id && <Notice tone="problem">{withoutLimits.note}</Notice>}
              {/* Typed changes stay in the form while there is no connection, so that they can be saved later. */}
              {!role || canChange || records.hasTyping ? (
                <StaffRoleForm
                  key={records.formRound}
                  {...links}
                  {...places}
                  api={api}
                  role={role}
                  canChange={canChange}
                  heldPermissions={heldPermissions}
                  others={roles.filter(one => one.id !== role?.id).sort((a, b) => a.name.localeCompare(b.name))}
                  onSaved={saved}
                  onCancel={() => go(null)}
                  onFailure={noteFailure}
                />
              ) : (
                <Section title="Role">
                  <Facts>
                    <Fact label="Permissions" value={joinPermissionLabels(role)} />
                    <Fact label="Limits" value={limitsText(role)} />
                  </Facts>
                </Section>
              )}
            </DetailPane>
          )}
        </Mailbox>
      </ServerList>
      {records.leaveQuestion}
      <ConfirmChange
        confirmation={confirmation}
        specific={PROBLEMS}
        onClose={() => setConfirmation(null)}
        onDone={() => {
          // Close the removed role first, so that the screen no longer points at it when the list
          // comes back without it.
          choose(null);
          readAgain();
        }}
        onDraft={shell.reportDraft}
        onFailure={noteFailure}
      />
    </Page>
  );
}
