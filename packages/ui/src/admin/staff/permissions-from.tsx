/*
 * Works out which permissions the chosen roles give together, and shows them as labels under their
 * group titles. Everything is derived from the props on each render, so the list follows the
 * ticked roles at once.
 */
import type { StaffRoleSummary } from '@orvane/contracts';
import { Pill, SECTION_TITLE, Section } from '@orvane/ui-kit';
import { count } from '../../words/count.ts';
import { PERMISSION_GROUPS } from '../roles/permission-groups.ts';

type PermissionsFromProps = { staffRoles: readonly StaffRoleSummary[]; staffRoleIds: readonly string[] };

const TOTAL = PERMISSION_GROUPS.flatMap(({ permissions }) => permissions).length;

/** What the chosen roles let a person do, in plain words. */
export function PermissionsFrom({ staffRoles, staffRoleIds }: PermissionsFromProps) {
  // The set merges the roles: a permission that two of them give counts once. An id without a
  // matching role adds nothing.
  const granted = new Set(staffRoles.filter(({ id }) => staffRoleIds.includes(id)).flatMap(({ permissions }) => permissions));
  // Groups and permissions keep the order of PERMISSION_GROUPS, and a group with nothing granted
  // is dropped with its title.
  const groups = PERMISSION_GROUPS.map(({ title, permissions }) => ({
    title,
    given: permissions.filter(([key]) => granted.has(key)),
  })).filter(({ given }) => given.length > 0);
  // With 20 permissions in the groups and 12 of them given, 8 are off. Both numbers come from the
  // groups, so a granted key that no group lists can't distort the result.
  const off = TOTAL - groups.flatMap(({ given }) => given).length;

  return (
    <Section title="What this person can do">
      {groups.length === 0 && <p className="text-small text-muted">Nothing yet: give them a role.</p>}
      <div className="grid gap-3">
        {groups.map(({ title, given }) => (
          <div key={title}>
            <h4 className={`${SECTION_TITLE} mb-1`}>{title}</h4>
            <div className="flex flex-wrap gap-1">
              {given.map(([key, label]) => (
                <Pill key={key} tone="ok">
                  {label}
                </Pill>
              ))}
            </div>
          </div>
        ))}
        {groups.length > 0 && off > 0 && (
          <p className="text-small text-muted">{count(off, 'more thing is', 'more things are')} off for these roles.</p>
        )}
      </div>
    </Section>
  );
}
