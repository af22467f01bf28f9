// What keeps a lab's access in order: nobody gives what they lack, and somebody can always manage the staff.
import type { StaffRoleSummary } from '@orvane/contracts';
import type { Permission } from '@orvane/domain';
import type { Caller } from '../guards.ts';
import { type Limits, limitsInForce, limitsOf, membership, type Person, permissionsOf } from '../people.ts';
import { conflict, known } from '../refusal.ts';
import type { LabView } from '../setup.ts';

export const MANAGES_STAFF = 'staff.manage' satisfies Permission;
export const MANAGES_ROLES = 'staff-roles.manage' satisfies Permission;

/** What `after` holds and `before` does not. */
export const added = (before: readonly string[], after: readonly string[]): string[] =>
  after.filter(one => !before.includes(one));

export function checkGrant(own: readonly string[], given: readonly string[]): void {
  if (added(own, given).length > 0) throw conflict('CANNOT_GRANT_PERMISSION');
}

/** Null is no limit, and a role without limits lets nobody go beyond 0. */
const amount = (limit: number | null | undefined): number => (limit === null ? Number.POSITIVE_INFINITY : (limit ?? 0));

/** Refuses limits higher than one's own, unless they were as high before. */
export function checkLimits(own: Limits, given: Partial<Limits>, before: Partial<Limits> = {}): void {
  for (const kind of ['discountLimitBp', 'refundLimitPaise'] as const) {
    if (amount(given[kind]) > Math.max(amount(own[kind]), amount(before[kind]))) throw conflict('CANNOT_GRANT_LIMIT');
  }
}

/** Refuses roles that let their holder do more than whoever gives them; one that the lab does not have is no role to give. */
export function checkMayGive({ lab, person, permissions }: Caller, roleIds: readonly string[]): void {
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

/** Refuses a change that takes away the last active person whose roles let them manage staff. */
export function checkSomeoneManagesStaff(labId: string, before: Access, after: Access): void {
  if (someoneManagesStaff(labId, before) && !someoneManagesStaff(labId, after)) throw conflict('LAST_ADMIN');
}

function someoneManagesStaff(labId: string, { people, roles }: Access): boolean {
  const giving = roles.filter(({ permissions }) => permissions.includes(MANAGES_STAFF)).map(({ id }) => id);
  return people.some(person => !person.deactivatedAt && membership(person, labId)?.staffRoleIds.some(id => giving.includes(id)));
}

/** Refuses a change that brings a higher limit than one's own into force: one role may give the limit, and another the right. */
export function checkLimitsInForce({ lab, person }: Caller, after: Access): void {
  const before = accessOf(lab);
  const own = limitsOf(lab.setup, person);
  const inForce = ({ roles }: Access, one: Person) => {
    const setup = { lab: lab.setup.lab, roles };
    return limitsInForce(permissionsOf(setup, one), limitsOf(setup, one));
  };
  for (const one of after.people) checkLimits(own, inForce(after, one), inForce(before, known(before.people, one.id)));
}
