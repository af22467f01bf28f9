import type { StaffRoleSummary } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { type FormEvent, useState } from 'react';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { problemText } from '../../records/office-problems.ts';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useChange } from '../../records/use-change.ts';
import { useMakeOnce } from '../../records/use-make-once.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import { useTickedItems } from '../../records/use-ticked-items.ts';
import { sortedIds } from '../sorted-ids.ts';
import { copyGrantablePermissions, fieldsOf, type RoleLimits, readLimits, serverSupportsRoleLimits } from './role-fields.ts';
import { PROBLEMS } from './role-problems.ts';

/** The role after a save, and whether its limits for discounts and refunds were saved too. */
export type SavedRole = {
  role: Pick<StaffRoleSummary, 'id' | 'name'>;
  /**
   * What happened to the role's limits for discounts and refunds. 'as they were' means that there was no change to save.
   * `refused` is the error message if the limits couldn't be saved. The role itself was still saved.
   */
  limits: 'saved' | 'as they were' | { refused: string };
};

export type RoleFormInput = {
  /** The role to edit, or null for a new role. */
  role: StaffRoleSummary | null;
  api: Pick<Bridge, 'listStaffRoles' | 'saveStaffRole' | 'setStaffRoleLimits'>;
  /** The permissions of the logged-in user. */
  heldPermissions: readonly string[];
  /** The other roles, sorted by name, from which permissions can be copied. */
  others: readonly StaffRoleSummary[];
  /** Resolves to true if the roles were reloaded after the save. */
  onSaved: (saved: SavedRole) => Promise<boolean>;
  onFailure: (error: unknown) => void;
};

const NOTHING_COPIED = { id: '', said: '' };

/**
 * The state of the role form. Saving takes up to two requests: the first sends the name and permissions, the second sends the
 * limits for discounts and refunds.
 */
export function useRoleForm({ role, api, heldPermissions, others, onSaved, onFailure }: RoleFormInput) {
  const [base, setBase] = useBase(role);
  const { values, changes, set, discard, settle } = useRecordForm(fieldsOf(base));
  const had = base?.permissions ?? [];
  const permissions = useTickedItems(had);
  const [copied, setCopied] = useState(NOTHING_COPIED);
  const { submit, busy, problem, setProblem } = useChange(onFailure, PROBLEMS);

  const makeOnce = useMakeOnce(others);

  const roleChanged = 'name' in changes || permissions.changed;
  const refundChanged = 'refundKind' in changes || (values.refundKind === 'amount' && 'refund' in changes);
  const limitsChanged = serverSupportsRoleLimits(base) && ('discount' in changes || refundChanged);

  async function save() {
    const name = values.name.trim();
    if (name === '') return setProblem('Enter a name.');
    const limits = limitsChanged ? readLimits(values) : null;
    if (limits && 'problem' in limits) return setProblem(limits.problem);
    const saved = base ? await change(base, name, limits) : await make(name, limits);
    setCopied(NOTHING_COPIED);
    if (!(await onSaved(saved))) return;
    settle(values);
    permissions.settle(permissions.ticked);
  }

  async function make(name: string, limits: RoleLimits | null): Promise<SavedRole> {
    const sent = { name, permissions: sortedIds(permissions.ticked) };
    const { id } = await makeOnce({
      list: api.listStaffRoles,
      isSent: one => one.name === name && equalIgnoringEmptyFields(sortedIds(one.permissions), sent.permissions),
      make: () => api.saveStaffRole(sent),
      change: ({ id }) => api.saveStaffRole({ ...sent, id }),
    });
    const made = { id, name };
    if (!limits) return { role: made, limits: 'as they were' };
    try {
      await api.setStaffRoleLimits(id, limits.discountLimitBp, limits.refundLimitPaise);
      return { role: made, limits: 'saved' };
    } catch (error) {
      onFailure(error);
      return { role: made, limits: { refused: problemText(error, PROBLEMS) } };
    }
  }

  async function change({ id }: StaffRoleSummary, name: string, limits: RoleLimits | null): Promise<SavedRole> {
    let now = requireRowInFreshList(await api.listStaffRoles(), one => one.id === id);
    if (roleChanged) {
      const sent = { name: 'name' in changes ? name : now.name, permissions: sortedIds(permissions.onto(now.permissions)) };
      await api.saveStaffRole({ id, ...sent });
      now = { ...now, ...sent };
      setBase(now);
      settle({ ...fieldsOf(now), name: values.name });
      permissions.settle(permissions.ticked);
    }
    if (!limits) return { role: now, limits: 'as they were' };
    const discountLimitBp = 'discount' in changes ? limits.discountLimitBp : (now.discountLimitBp ?? 0);
    const refundLimitPaise = refundChanged ? limits.refundLimitPaise : (now.refundLimitPaise ?? null);
    await api.setStaffRoleLimits(id, discountLimitBp, refundLimitPaise);
    now = { ...now, discountLimitBp, refundLimitPaise };
    setBase(now);
    return { role: now, limits: 'saved' };
  }

  function copy(id: string) {
    const other = others.find(one => one.id === id);
    const ticked = other ? copyGrantablePermissions(other, heldPermissions, had) : { permissions: had, said: '' };
    permissions.set(ticked.permissions);
    setCopied({ id, said: ticked.said });
  }

  const canGive = (permission: string) => heldPermissions.includes(permission) || had.includes(permission);

  return {
    values,
    set,
    ticks: permissions,
    hasLimits: serverSupportsRoleLimits(base),
    canGive,
    copied,
    copy,
    isChanged: roleChanged || limitsChanged,
    save: (event: FormEvent) => submit(event, save),
    busy,
    problem,
    discard() {
      discard();
      permissions.discard();
      setCopied(NOTHING_COPIED);
      setProblem(null);
    },
  };
}

/** The role as last loaded or saved. The form compares its values with this role. */
function useBase(role: StaffRoleSummary | null) {
  const [taken, setTaken] = useState({ over: role, role });
  const base = taken.over === role ? taken.role : role;
  return [base, (next: StaffRoleSummary) => setTaken({ over: role, role: next })] as const;
}
