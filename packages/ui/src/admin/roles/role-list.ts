// Filters and sorts the list of roles, and makes the texts that describe a role.
import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';
import { count } from '../../words/count.ts';
import { formatPercent, formatRupees } from '../../words/money-text.ts';
import { permissionLabel } from './permission-groups.ts';

/** The names of the people who have each role, by the role's id. They are sorted, and include deactivated people. */
type Holders = ReadonlyMap<string, readonly string[]>;

/**
 * Goes through the staff once in name order, so each role's list comes out sorted without a sort
 * of its own. A person with two roles is added under both, and a role that nobody has gets no
 * entry. toSorted leaves the caller's array as it was.
 */
export function groupStaffNamesByRole(staff: readonly StaffSummary[]): Holders {
  const holders = new Map<string, string[]>();
  for (const { name, staffRoleIds } of staff.toSorted((a, b) => a.name.localeCompare(b.name))) {
    for (const id of staffRoleIds) holders.set(id, [...(holders.get(id) ?? []), name]);
  }
  return holders;
}

/**
 * Turns a missing entry into an empty list, so callers can count without a check.
 */
const heldBy = (holders: Holders, { id }: StaffRoleSummary): readonly string[] => holders.get(id) ?? [];

export type Show = 'in-use' | 'not-in-use';

export const SHOW_ITEMS: readonly { id: Show; label: string }[] = [
  { id: 'in-use', label: 'In use' },
  { id: 'not-in-use', label: 'Not in use' },
];

/**
 * Compares two booleans: for "not-in-use" the right side is false, so a role is shown when it has
 * no holders.
 */
const isShown = (role: StaffRoleSummary, show: Show, holders: Holders) =>
  heldBy(holders, role).length > 0 === (show === 'in-use');

/**
 * Uses the same check as filterAndSortRoles, but ignores any search words.
 */
export const countShownRoles = (roles: readonly StaffRoleSummary[], show: Show, holders: Holders): number =>
  roles.filter(role => isShown(role, show, holders)).length;

type RoleOrder = 'name' | 'people' | 'permissions';

/**
 * Sorting by people needs the holders, so it is offered only when they are known.
 */
export const sortsFor = (holders: Holders | null): { value: RoleOrder; label: string }[] => [
  { value: 'name', label: 'Name' },
  ...(holders ? [{ value: 'people' as const, label: 'Most people' }] : []),
  { value: 'permissions', label: 'Most permissions' },
];

export type RolesView = { show: Show | null; words: string; order: RoleOrder };

export const EVERY_ROLE: RolesView = { show: null, words: '', order: 'name' };

/**
 * Without holders the in-use filter is skipped, because it could not be decided for any role.
 */
export function filterAndSortRoles(
  roles: readonly StaffRoleSummary[],
  holders: Holders | null,
  { show, words, order }: RolesView,
): StaffRoleSummary[] {
  // Sorting by name gives every role the weight 0, which leaves the decision to the name
  // comparison. The same happens for "people" without holders.
  const weight = (role: StaffRoleSummary) =>
    ({ name: 0, people: holders ? heldBy(holders, role).length : 0, permissions: role.permissions.length })[order];
  // filter makes a new array, so the sort doesn't reorder the caller's. Name and labels are
  // searched as one text, so "Desk see patients" can match partly in each.
  return roles
    .filter(
      role =>
        (show === null || holders === null || isShown(role, show, holders)) &&
        isPartOfName(words, [`${role.name} ${joinPermissionLabels(role)}`]),
    )
    .sort((a, b) => weight(b) - weight(a) || a.name.localeCompare(b.name));
}

/**
 * The search sees this text too, so typing "no permissions" finds the roles without any.
 */
export const joinPermissionLabels = ({ permissions }: StaffRoleSummary): string =>
  permissions.length === 0 ? 'No permissions' : permissions.map(permissionLabel).join(', ');

export const permissionCount = ({ permissions }: StaffRoleSummary): string =>
  count(permissions.length, 'permission', 'permissions');

export const refundText = (limit: number | null, unlimited: string): string => (limit === null ? unlimited : formatRupees(limit));

/** Returns the text for the role's limits, or null if the server is too old to send them. */
export function limitsText({ discountLimitBp, refundLimitPaise }: StaffRoleSummary): string | null {
  // A null refund limit means no limit and must get through, so the check is for undefined alone.
  if (discountLimitBp === undefined || refundLimitPaise === undefined) return null;
  return `Discount limit: ${formatPercent(discountLimitBp)} · Refund limit: ${refundText(refundLimitPaise, 'No limit')}`;
}

export function rowDetail(role: StaffRoleSummary, holders: Holders | null): string {
  // Stays null when the staff are unknown, which must not be confused with 0, shown as "Nobody".
  const people = holders && heldBy(holders, role).length;
  return [...(people === null ? [] : [people === 0 ? 'Nobody' : count(people, 'person', 'people')]), permissionCount(role)].join(
    ' · ',
  );
}

/** Lists up to three names and the number of further people, as in "Asha, Faiz, Meera +2". */
export function listUpToThreeNames(names: readonly string[]): string {
  if (names.length === 0) return 'Nobody';
  if (names.length <= 3) return names.join(', ');
  return `${names.slice(0, 3).join(', ')} +${names.length - 3}`;
}
