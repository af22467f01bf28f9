// The company's people. Each person has one record for all labs, with their roles in each lab.
import type { Directory, StaffRoleSummary } from '@orvane/contracts';
import { ALL_PERMISSIONS } from '@orvane/domain';
import type { HashedSecret } from './secrets.ts';
import type { Setup } from './setup.ts';

export interface Person {
  id: string;
  name: string;
  title: string | null;
  deactivatedAt: string | null;
  /** Whether the person administers the company, and so has every permission in every lab. */
  companyAdmin: boolean;
  login: { username: string; password: HashedSecret; mustChange: boolean } | null;
  worksAt: { labId: string; staffRoleIds: string[] }[];
  /** The times when the person was removed from labs, by lab id. */
  leftAt?: Readonly<Record<string, string>>;
}

export const membership = ({ worksAt }: Person, labId: string) => worksAt.find(one => one.labId === labId) ?? null;

export const mayWorkAt = (person: Person, labId: string): boolean => person.companyAdmin || membership(person, labId) !== null;

/**
 * The time at which a person stopped working at a lab, because they were deactivated or removed. Null if they still work there,
 * and undefined if they never did.
 */
export const workEndedAt = (person: Person, labId: string): string | null | undefined =>
  mayWorkAt(person, labId) ? person.deactivatedAt : person.leftAt?.[labId];

type Roles = Pick<Setup, 'lab'> & { roles: readonly StaffRoleSummary[] };

const rolesOf = ({ lab, roles }: Roles, person: Person) => {
  const held = membership(person, lab.id)?.staffRoleIds ?? [];
  return roles.filter(role => held.includes(role.id));
};

export function permissionsOf(setup: Roles, person: Person): string[] {
  if (person.companyAdmin) return [...ALL_PERMISSIONS].sort();
  return [...new Set(rolesOf(setup, person).flatMap(role => role.permissions))].sort();
}

export type Limits = Required<Pick<Directory['staff'][number], 'discountLimitBp' | 'refundLimitPaise'>>;

/** The highest limits among a person's roles. A refund limit of null means no limit. */
export function limitsOf(setup: Roles, person: Person): Limits {
  if (person.companyAdmin) return { discountLimitBp: 10_000, refundLimitPaise: null };
  const roles = rolesOf(setup, person);
  return {
    discountLimitBp: Math.max(0, ...roles.map(role => role.discountLimitBp ?? 0)),
    refundLimitPaise: roles.some(role => role.refundLimitPaise === null)
      ? null
      : Math.max(0, ...roles.map(role => role.refundLimitPaise ?? 0)),
  };
}

/**
 * The limits that apply with these permissions. Without the permission for discounts, the discount limit is 0. Without the
 * permission for refunds, the refund limit is 0.
 */
export const effectiveLimits = (permissions: readonly string[], limits: Partial<Limits>): Partial<Limits> => ({
  discountLimitBp: permissions.includes('patient-invoices.manage') ? limits.discountLimitBp : 0,
  refundLimitPaise: permissions.includes('patient-payments.manage') ? limits.refundLimitPaise : 0,
});
