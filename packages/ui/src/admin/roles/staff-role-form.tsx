import type { StaffRoleSummary } from '@orvane/contracts';
import { CheckboxGroup, ChoiceGroup, Hint, SaveBar, Section, SectionCards, SelectField, TextField } from '@orvane/ui-kit';
import { useId, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { inSide, type Place } from '../../common/page-slots.tsx';
import type { ReportDraft } from '../../common/unsaved-typing.ts';
import { heldNow } from '../../records/held-now.ts';
import { problemText } from '../../records/problems.ts';
import { ticksOnto } from '../../records/ticks-onto.ts';
import { useChange } from '../../records/use-change.ts';
import { useDraft } from '../../records/use-draft.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import { sortedIds } from '../sorted-ids.ts';
import { PERMISSION_GROUPS } from './permission-groups.ts';
import { copyFrom, fieldsOf, hasLimits, type RoleLimits, readLimits } from './role-fields.ts';
import { permissionCount } from './role-list.ts';
import { PROBLEMS } from './role-problems.ts';

const NAME_MAX = 100;

const COPY_HINT =
  'Ticks the permissions of the role you choose in place of these. Change them before saving; the role you copy from stays as it is.';

const LIMITS_HINT =
  'A discount above this limit must be approved by someone else. A fixed-amount discount is compared as a share of the invoice. A refund above this limit must be given by someone with a higher limit.';

const REFUND_KINDS = [
  { value: 'amount', label: 'Up to an amount' },
  { value: 'none', label: 'No limit' },
] as const;

/** What the server took. */
export type SavedRole = {
  role: StaffRoleSummary;
  /** A new role stays made when its limits are refused: the words say why. */
  limits: 'saved' | 'as they were' | { refused: string };
};

type StaffRoleFormProps = {
  /** None makes a new one. */
  role?: StaffRoleSummary;
  api: Pick<Bridge, 'listStaffRoles' | 'saveStaffRole' | 'setStaffRoleLimits'>;
  canChange: boolean;
  /** The editor's own permissions. */
  heldPermissions: readonly string[];
  /** The roles to copy from, by name. */
  others: readonly StaffRoleSummary[];
  /** Tells whether the role was read again. */
  onSaved: (saved: SavedRole) => Promise<boolean>;
  onCancel: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
  side?: Place;
  saveSide?: Place;
};

/** One role's name, permissions and limits. It serves one role: give it the id as its key. */
export function StaffRoleForm(props: StaffRoleFormProps) {
  const { role, api, canChange, heldPermissions, others, onSaved, onCancel, onDraft, onFailure, side, saveSide } = props;
  const form = useId();
  const [base, setBase] = useBase(role);
  const start = fieldsOf(base);
  const { values, changes, set, discard, settle } = useRecordForm(start);
  const [copied, setCopied] = useState({ id: '', said: '' });
  const { run, busy, problem, setProblem } = useChange(onFailure, PROBLEMS);

  const roleChanged = 'name' in changes || 'permissions' in changes;
  const refundChanged = 'refundKind' in changes || (values.refundKind === 'amount' && 'refund' in changes);
  const limitsChanged = hasLimits(base) && ('discount' in changes || refundChanged);
  useDraft(onDraft, roleChanged || limitsChanged);

  async function save() {
    const name = values.name.trim();
    if (name === '') return setProblem('Enter a name.');
    const limits = limitsChanged ? readLimits(values) : null;
    if (limits && 'problem' in limits) return setProblem(limits.problem);
    const saved = base ? await change(base, name, limits) : await make(name, limits);
    setCopied({ id: '', said: '' });
    if (await onSaved(saved)) settle(values);
  }

  async function make(name: string, limits: RoleLimits | null): Promise<SavedRole> {
    const made = await api.saveStaffRole({ name, permissions: values.permissions });
    if (!limits) return { role: made, limits: 'as they were' };
    try {
      await api.setStaffRoleLimits(made.id, limits.discountLimitBp, limits.refundLimitPaise);
      return { role: made, limits: 'saved' };
    } catch (error) {
      onFailure(error);
      return { role: made, limits: { refused: problemText(error, PROBLEMS) } };
    }
  }

  async function change({ id }: StaffRoleSummary, name: string, limits: RoleLimits | null): Promise<SavedRole> {
    let now = heldNow(await api.listStaffRoles(), one => one.id === id);
    if (roleChanged) {
      const permissions = sortedIds(ticksOnto(now.permissions, start.permissions, values.permissions));
      const sent = { name: 'name' in changes ? name : now.name, permissions };
      await api.saveStaffRole({ id, ...sent });
      now = { ...now, ...sent };
      setBase(now);
      settle({ ...values, ...fieldsOf(now), name: values.name, permissions: values.permissions });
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
    const ticked = other ? copyFrom(other, heldPermissions, start.permissions) : { permissions: start.permissions, said: '' };
    set({ permissions: ticked.permissions });
    setCopied({ id, said: ticked.said });
  }

  const canGive = (permission: string) => heldPermissions.includes(permission) || start.permissions.includes(permission);

  return (
    <form id={form} aria-label="Role" noValidate onSubmit={event => run(event, save)} className="grid gap-4">
      <SectionCards>
        {others.length > 0 &&
          inSide(
            <Section title="Copy from" hint={<Hint label="copying permissions">{COPY_HINT}</Hint>}>
              <SelectField
                label="Role to copy"
                value={copied.id}
                options={[
                  { value: '', label: role ? 'Keep its own' : 'Start empty' },
                  ...others.map(other => ({ value: other.id, label: `${other.name} · ${permissionCount(other)}` })),
                ]}
                onChange={copy}
              />
              <p role="status" className="text-small text-muted not-empty:mt-2">
                {copied.said}
              </p>
            </Section>,
            side,
          )}
        <Section title="Role">
          <TextField
            label="Name"
            value={values.name}
            maxLength={NAME_MAX}
            autoFocus={!role}
            onChange={event => set({ name: event.target.value })}
          />
        </Section>
        <Section title="Permissions">
          <div className="grid gap-4">
            {PERMISSION_GROUPS.map(({ title, note, permissions }) => (
              <div key={title}>
                <CheckboxGroup
                  legend={title}
                  columns={2}
                  options={permissions.map(([key, label, about]) => ({
                    value: key,
                    label,
                    detail: key,
                    ...(about && { note: about }),
                    ...(!canGive(key) && { disabledReason: 'You don’t hold it, so you can’t give it.' }),
                  }))}
                  selected={values.permissions}
                  onChange={chosen => set({ permissions: sortedIds(chosen) })}
                />
                {note && <p className="mt-1 text-small text-muted">{note}</p>}
              </div>
            ))}
          </div>
        </Section>
        {hasLimits(base) &&
          inSide(
            <Section title="Limits" hint={<Hint label="the limits">{LIMITS_HINT}</Hint>}>
              <div className="grid gap-3">
                <TextField
                  form={form}
                  label="Discount limit (%)"
                  inputMode="decimal"
                  value={values.discount}
                  onChange={event => set({ discount: event.target.value })}
                />
                <ChoiceGroup
                  legend="Refunds"
                  value={values.refundKind}
                  options={REFUND_KINDS}
                  onChange={refundKind => set({ refundKind })}
                />
                {values.refundKind === 'amount' && (
                  <TextField
                    form={form}
                    label="Refund limit (₹)"
                    inputMode="decimal"
                    value={values.refund}
                    onChange={event => set({ refund: event.target.value })}
                  />
                )}
              </div>
            </Section>,
            side,
          )}
      </SectionCards>
      {inSide(
        <SaveBar
          form={form}
          busy={busy}
          dirty={roleChanged || limitsChanged}
          isNew={!role}
          disabled={!canChange}
          problem={problem}
          onCancel={onCancel}
          onDiscard={() => {
            discard();
            setCopied({ id: '', said: '' });
            setProblem(null);
          }}
        />,
        saveSide,
      )}
    </form>
  );
}

/** The role as last saved: as it was read, or as the server took it since. */
function useBase(role: StaffRoleSummary | undefined) {
  const [taken, setTaken] = useState({ over: role, role });
  const base = taken.over === role ? taken.role : role;
  return [base, (next: StaffRoleSummary) => setTaken({ over: role, role: next })] as const;
}
