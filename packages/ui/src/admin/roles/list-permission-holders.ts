// Finds the roles that include each permission, and the people who have those roles.
import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';
import { PERMISSION_GROUPS } from './permission-groups.ts';

export type WhoCanLine = {
  key: string;
  label: string;
  /** The names of the roles that include the permission, sorted. */
  roles: string[];
  /** The names of the active staff who have the permission, or null if the user may not see staff. */
  people: string[] | null;
};

type Known = { roles: readonly StaffRoleSummary[]; staff: readonly StaffSummary[] | null };

const namesInOrder = (named: readonly { name: string }[]) => named.map(({ name }) => name).sort((a, b) => a.localeCompare(b));

function lineOf([key, label]: readonly [string, string, string?], { roles, staff }: Known): WhoCanLine {
  const giving = roles.filter(({ permissions }) => permissions.includes(key));
  const isHolder = ({ deactivatedAt, staffRoleIds }: StaffSummary) =>
    deactivatedAt === null && giving.some(({ id }) => staffRoleIds.includes(id));
  return { key, label, roles: namesInOrder(giving), people: staff && namesInOrder(staff.filter(isHolder)) };
}

export function listPermissionHolders(known: Known, words: string): { title: string; lines: WhoCanLine[] }[] {
  const isFound = ({ key, label, roles, people }: WhoCanLine) => isPartOfName(words, [label, key, ...roles, ...(people ?? [])]);
  return PERMISSION_GROUPS.map(({ title, permissions }) => ({
    title,
    lines: permissions.map(entry => lineOf(entry, known)).filter(isFound),
  })).filter(({ lines }) => lines.length > 0);
}
