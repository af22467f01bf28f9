// The routes for the lab's roles: their permissions, and their limits for discounts and refunds.
import { randomUUID } from 'node:crypto';
import {
  type StaffRoleCreateRequest,
  type StaffRoleLimitsAnswer,
  type StaffRoleSummary,
  type StaffRoleUpdateRequest,
  setStaffRoleLimitsRequestSchema,
  staffRoleCreateRequestSchema,
  staffRoleUpdateRequestSchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import type { z } from 'zod';
import { findChangedFields } from '../audit.ts';
import type { Lab } from '../lab.ts';
import { effectiveLimits, limitsOf, membership, type Person } from '../people.ts';
import { conflict, known } from '../refusal.ts';
import { type Ask, get, noInput, patch, post, put, type Route, remove } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import {
  accessOf,
  added,
  checkEffectiveLimits,
  checkGrant,
  checkLimits,
  checkSomeoneManagesStaff,
  MANAGES_ROLES,
  MANAGES_STAFF,
} from './access-rules.ts';

const { staff, staffRoles } = PERMISSION_SETS;
/**
 * The role's id comes from the path, so the body doesn't contain it.
 */
const limitsSchema = setStaffRoleLimitsRequestSchema.omit({ staffRoleId: true });

export const roleRoutes: Route[] = [
  get('/staff-roles', [...staffRoles, ...staff], noInput, ({ lab }) => lab.setup.roles.map(withLimits)),
  post('/staff-roles', staffRoles, staffRoleCreateRequestSchema, createRole),
  patch('/staff-roles/:id', staffRoles, staffRoleUpdateRequestSchema, updateRole),
  put('/staff-roles/:id/limits', staffRoles, limitsSchema, setLimits),
  remove('/staff-roles/:id', staffRoles, noInput, deleteRole),
];

/**
 * The role's own values overwrite the zeros. A missing limit becomes 0, but null, which means no
 * limit, stays null.
 */
const withLimits = (role: StaffRoleSummary) => ({ discountLimitBp: 0, refundLimitPaise: 0, ...role });

const holdsRole = (lab: Lab, person: Person, roleId: string): boolean =>
  membership(person, lab.id)?.staffRoleIds.includes(roleId) ?? false;

/**
 * Ignores upper and lower case. When a role is renamed, the caller must leave that role out of
 * `roles`, or it would clash with itself.
 */
function checkNameIsFree(roles: readonly StaffRoleSummary[], name: string): void {
  if (roles.some(role => role.name.toLowerCase() === name.toLowerCase())) throw conflict('STAFF_ROLE_NAME_TAKEN');
}

function createRole({ lab, permissions, change }: Ask, sent: StaffRoleCreateRequest): StaffRoleSummary {
  checkNameIsFree(lab.setup.roles, sent.name);
  // All permissions of a new role count as given, whereas `updateRole` checks only the added ones.
  checkGrant(permissions, sent.permissions);
  const role = withLimits({ id: randomUUID(), ...sent });
  change({ action: 'staff-role.created', targetId: role.id, after: sent }, { roles: [...lab.setup.roles, role] });
  return role;
}

function updateRole(ask: Ask<'id'>, sent: StaffRoleUpdateRequest): StaffRoleSummary {
  const { lab, person, permissions, param, change } = ask;
  const { roles } = lab.setup;
  const held = known(roles, param('id'));
  const role = withLimits({ ...held, ...sent });
  checkNameIsFree(
    roles.filter(one => one !== held),
    role.name,
  );
  // Permissions that the role already had aren't checked, so a user can still rename a role that
  // contains more than their own permissions.
  checkGrant(permissions, added(held.permissions, role.permissions));
  // Limits are compared together with the permissions, since a new permission can bring a limit
  // into force that the role already contained.
  checkLimits(limitsOf(lab.setup, person), effectiveLimits(role.permissions, role), effectiveLimits(held.permissions, held));
  // With the arguments swapped, `added` returns what the role loses: from `['staff.manage',
  // 'audit-log.view']` to `['audit-log.view']`, that is `['staff.manage']`.
  const lost = added(role.permissions, held.permissions);
  // This applies even if another role would still give the user the same permission.
  if (holdsRole(lab, person, held.id) && [MANAGES_STAFF, MANAGES_ROLES].some(one => lost.includes(one))) {
    throw conflict('CANNOT_CHANGE_OWN_ACCESS');
  }
  const changed = replaceRow(roles, role);
  const after = { ...accessOf(lab), roles: changed };
  // The check above saw this role alone. Here it is combined with the other roles of each person,
  // one of which may contain a limit that only now takes effect.
  checkEffectiveLimits(ask, after);
  checkSomeoneManagesStaff(lab.id, accessOf(lab), after);
  change({ action: 'staff-role.updated', targetId: held.id, ...findChangedFields(held, role) }, { roles: changed });
  return role;
}

function setLimits({ lab, person, param, change }: Ask<'id'>, sent: z.infer<typeof limitsSchema>): StaffRoleLimitsAnswer {
  const held = withLimits(known(lab.setup.roles, param('id')));
  if (holdsRole(lab, person, held.id)) throw conflict('CANNOT_CHANGE_OWN_ACCESS');
  // The higher of the user's own limit and the role's earlier limit is allowed. With 1000 and
  // 2000, the user may send 2000 but not 2001.
  checkLimits(limitsOf(lab.setup, person), sent, held);
  const { discountLimitBp, refundLimitPaise } = held;
  const changed = findChangedFields({ discountLimitBp, refundLimitPaise }, sent);
  const roles = replaceRow(lab.setup.roles, { ...held, ...sent });
  change({ action: 'staff-role.limits-changed', targetId: held.id, ...changed }, { roles });
  return { staffRoleId: held.id, ...sent };
}

/** Deletes a role. Only an unused role can be deleted, so nobody loses any permissions. */
function deleteRole({ lab, person, param, change }: Ask<'id'>): void {
  const held = known(lab.setup.roles, param('id'));
  // Comes before the check for use, which would also match the user and give the less specific
  // code.
  if (holdsRole(lab, person, held.id)) throw conflict('CANNOT_CHANGE_OWN_ACCESS');
  if (lab.company.people.some(one => holdsRole(lab, one, held.id))) throw conflict('STAFF_ROLE_IN_USE');
  const { name, permissions } = held;
  // Compares by identity, so `held` must be the object from the list. A copy, such as `withLimits`
  // returns, would remove nothing.
  const roles = lab.setup.roles.filter(one => one !== held);
  change({ action: 'staff-role.deleted', targetId: held.id, before: { name, permissions } }, { roles });
}
