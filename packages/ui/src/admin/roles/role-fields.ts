// Converts a role to the texts in the fields of its form. Also converts the typed limits for discounts and refunds back to
// numbers.
import type { StaffRoleSummary } from '@orvane/contracts';
import { count } from '../../words/count.ts';
import { parsePercent, parseRupees, rupeesInput } from '../../words/money-text.ts';
import { sortedIds } from '../sorted-ids.ts';

type RoleFields = {
  name: string;
  /** The discount limit in percent, as typed. */
  discount: string;
  refundKind: 'amount' | 'none';
  /** The refund limit in rupees, as typed. */
  refund: string;
};

const NEW_ROLE: RoleFields = { name: '', discount: '0', refundKind: 'amount', refund: '0' };

export function fieldsOf(role: StaffRoleSummary | null): RoleFields {
  if (!role) return NEW_ROLE;
  const { name, discountLimitBp, refundLimitPaise } = role;
  return {
    name,
    discount: discountLimitBp === undefined ? '' : String(discountLimitBp / 100),
    refundKind: refundLimitPaise === null ? 'none' : 'amount',
    refund: typeof refundLimitPaise === 'number' ? rupeesInput(refundLimitPaise) : '',
  };
}

/** Whether the role's limits can be edited. An older server doesn't send limits and can't save them. */
export const serverSupportsRoleLimits = (role: StaffRoleSummary | null): boolean => !role || role.discountLimitBp !== undefined;

export type RoleLimits = { discountLimitBp: number; refundLimitPaise: number | null };

export function readLimits({ discount, refundKind, refund }: RoleFields): RoleLimits | { problem: string } {
  const discountLimitBp = parsePercent(discount);
  if (discountLimitBp === null) return { problem: 'Enter the discount limit as 0 to 100, such as 10.' };
  if (refundKind === 'none') return { discountLimitBp, refundLimitPaise: null };
  const refundLimitPaise = parseRupees(refund);
  if (refundLimitPaise === null) return { problem: 'Enter the refund limit in rupees, such as 500, or 0 for none.' };
  return { discountLimitBp, refundLimitPaise };
}

/**
 * Copies the permissions of another role that the user can grant: those that the user has (`held`) or that the edited role
 * already has (`had`). `said` is a message for the user.
 */
export function copyGrantablePermissions(
  { name, permissions }: StaffRoleSummary,
  held: readonly string[],
  had: readonly string[],
): { permissions: readonly string[]; said: string } {
  const given = sortedIds(permissions.filter(one => held.includes(one) || had.includes(one)));
  const left = new Set(permissions).size - given.length;
  return {
    permissions: given,
    said:
      left === 0
        ? `${count(given.length, 'permission', 'permissions')} ticked from ${name}.`
        : `${given.length} ticked from ${name}; ${left} left out because you don’t hold ${left === 1 ? 'it' : 'them'}.`,
  };
}
