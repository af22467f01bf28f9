// Checks changes of staff permissions. Nobody may give others more than they have themselves, and somebody must always be able to
// manage the staff.
import type { StaffRoleSummary } from '@orvane/contracts';
import type { Permission } from '@orvane/domain';
import type { Caller } from '../guards.ts';
import { effectiveLimits, type Limits, limitsOf, membership, type Person, permissionsOf } from '../people.ts';
import { conflict, known } from '../refusal.ts';
import type { LabView } from '../setup.ts';

export const MANAGES_STAFF = 'staff.manage' satisfies Permission;
export const MANAGES_ROLES = 'staff-roles.manage' satisfies Permission;

export const added = (before: readonly string[], after: readonly string[]): string[] =>
  after.filter(one => !before.includes(one));

export function checkGrant(own: readonly string[], given: readonly string[]): void {
  if (added(own, given).length > 0) throw conflict('CANNOT_GRANT_PERMISSION');
}

/** Converts a limit to a number that can be compared. Null means no limit, and a missing limit means 0. */
const amount = (limit: number | null | undefined): number => (limit === null ? Number.POSITIVE_INFINITY : (limit ?? 0));

/**
 * Throws if a user gives others a higher discount or refund limit than the user's own. A higher limit that existed before the
 * change may stay.
 */
export function checkLimits(own: Limits, given: Partial<Limits>, before: Partial<Limits> = {}): void {
  for (const kind of ['discountLimitBp', 'refundLimitPaise'] as const) {
    if (amount(given[kind]) > Math.max(amount(own[kind]), amount(before[kind]))) throw conflict('CANNOT_GRANT_LIMIT');
  }
}

/** Throws if a role would give more permissions or higher limits than the caller has, or if the lab has no such role. */
export function checkMayGiveRoles({ lab, person, permissions }: Caller, roleIds: readonly string[]): void {
  const roles = roleIds.map(id => known(lab.setup.roles, id));
  checkGrant(
    permissions,
    roles.flatMap(role => role.permissions),
  );
  for (const role of roles) checkLimits(limitsOf(lab.setup, person), role);
}

interface Access {
  people: readonly Person[];
  roles: readonly StaffRoleSummary[];
}

export const accessOf = ({ setup, company }: LabView): Access => ({ people: company.people, roles: setup.roles });

/** Throws if a change would leave the lab without an active person who may manage the staff. */
export function checkSomeoneManagesStaff(labId: string, before: Access, after: Access): void {
  if (someoneManagesStaff(labId, before) && !someoneManagesStaff(labId, after)) throw conflict('LAST_ADMIN');
}

function someoneManagesStaff(labId: string, { people, roles }: Access): boolean {
  const giving = roles.filter(({ permissions }) => permissions.includes(MANAGES_STAFF)).map(({ id }) => id);
  return people.some(person => !person.deactivatedAt && membership(person, labId)?.staffRoleIds.some(id => giving.includes(id)));
}

/**
 * Throws if a user's change would give anyone a higher discount or refund limit than the user's own. All roles of a person are
 * combined, because one may contain the limit and another the permission to use it.
 */
export function checkEffectiveLimits({ lab, person }: Caller, after: Access): void {
  const before = accessOf(lab);
  const own = limitsOf(lab.setup, person);
  const inForce = ({ roles }: Access, one: Person) => {
    const setup = { lab: lab.setup.lab, roles };
    return effectiveLimits(permissionsOf(setup, one), limitsOf(setup, one));
  };
  for (const one of after.people) checkLimits(own, inForce(after, one), inForce(before, known(before.people, one.id)));
}
