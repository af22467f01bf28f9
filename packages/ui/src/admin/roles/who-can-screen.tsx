/*
 * Answers who may do what, from a single read of roles and staff. The loaded data and the search
 * words go through `listPermissionHolders` on each render, and the resulting groups are drawn as
 * sections of lines. Without permission to see staff the page still works, with roles alone. After
 * an offline login it shows only a notice.
 */
import type { Bridge } from '@orvane/requests';
import { Loading, NothingFoundStatus, Notice, Page, SearchField, Section, SectionCards } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { LoadProblem } from '../../records/load-problem.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { nullIfForbidden } from '../null-if-forbidden.ts';
import { listPermissionHolders, type WhoCanLine } from './list-permission-holders.ts';

type WhoCanScreenProps = {
  api: Pick<Bridge, 'listStaffRoles' | 'listStaff'>;
  loggedInOffline: boolean;
  shell: ShellLink;
};

/** Lists every permission with the roles that include it, and the people who have those roles. Nothing can be changed here. */
export function WhoCanScreen({ api, loggedInOffline, shell }: WhoCanScreenProps) {
  const load = async () => {
    // Only the staff request may be refused without failing the whole read. It then gives null,
    // which the page uses to explain why no people are shown.
    const [roles, staff] = await Promise.all([api.listStaffRoles(), nullIfForbidden(api.listStaff())]);
    return { roles, staff };
  };
  const { data, problem, reload } = useAdminData(shell, loggedInOffline, load);
  const [words, setWords] = useState('');

  // This return has to stay below the hooks above, since React needs the same hooks to run in the
  // same order on every render.
  if (loggedInOffline) {
    return (
      <Page title="Who can">
        <Notice tone="problem">
          Roles are kept on the server. You logged in offline, so they can’t be shown: log out and log in online.
        </Notice>
      </Page>
    );
  }
  // Nothing filtered is kept in state, so the groups can't fall out of step with the data or the
  // words.
  const groups = data ? listPermissionHolders(data, words) : [];
  // Stays empty until data has arrived, so that a page still loading doesn't claim that nothing
  // matches.
  const nothing = data && groups.length === 0 ? 'Nothing matches.' : '';
  return (
    <Page
      title="Who can"
      toolbar={
        data && (
          <>
            <SearchField
              label="Search who can"
              placeholder="Search by permission, role or person"
              value={words}
              onChange={event => setWords(event.target.value)}
              className="max-w-90"
            />
            {data.staff === null && <Notice>You may not see staff, so only the roles show.</Notice>}
          </>
        )
      }
    >
      <LoadProblem problem={problem} onRetry={reload} />
      {!data && !problem && <Loading from="server" onRetry={reload} />}
      {nothing && <p className="text-muted">{nothing}</p>}
      <NothingFoundStatus query={words} text={nothing} />
      <div className="gap-3 xl:columns-2">
        <SectionCards>
          {groups.map(({ title, lines }) => (
            <div key={title} className="mb-3 break-inside-avoid">
              <Section title={title}>
                <ul className="grid divide-y">
                  {lines.map(line => (
                    <Line key={line.key} line={line} />
                  ))}
                </ul>
              </Section>
            </div>
          ))}
        </SectionCards>
      </div>
    </Page>
  );
}

/**
 * Without any role the people are not looked at, as nobody could hold the permission. Otherwise
 * null `people` leaves their row out, while an empty list keeps the row and says that nobody holds
 * those roles.
 */
function Line({ line: { key, label, roles, people } }: { line: WhoCanLine }) {
  return (
    <li className="grid gap-0.5 py-2 text-small first:pt-0 last:pb-0">
      <p className="flex flex-wrap items-baseline gap-x-2 text-body">
        <b className="font-semibold">{label}</b>
        <span className="font-mono text-tiny text-muted">{key}</span>
      </p>
      {roles.length === 0 ? (
        <p className="text-warn">No role gives it, so nobody can.</p>
      ) : (
        <>
          <Names what="Roles" names={roles} />
          {people && <Names what="People" names={people} none="Nobody working here holds those roles." />}
        </>
      )}
    </li>
  );
}

/**
 * `none` is the text for an empty list. The row of roles can leave it out, because `Line` draws
 * that row only when there is at least one role.
 */
const Names = ({ what, names, none }: { what: string; names: readonly string[]; none?: string }) => (
  <p className="wrap-anywhere">
    <span className="text-muted">{what}: </span>
    {names.length === 0 ? <span className="text-warn">{none}</span> : names.join(', ')}
  </p>
);
